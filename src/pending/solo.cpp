// No room is played alone yet.
#include "solo/solo.h"

void Solo_ShutdownAll() {}
