// No blank ever comes yet.
#include "core/vsync.h"

int VSync_Wait(int) { return 0; }
