// No trap is running.
#include "ap/runtime/trap_camera.h"

bool ApTrap_ReversesCamera() { return false; }
bool ApTrap_MirrorsView() { return false; }
bool ApTrap_RivalsSurge() { return false; }
