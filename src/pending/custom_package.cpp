// No package is ever installed yet.
#include "tracks/store/custom_package.h"

void CustomPackage_StopJobs() {}
