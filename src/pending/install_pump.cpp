// Nothing is installed yet.
#include "tracks/runtime/install_pump.h"

void InstallPump_Frame() {}
