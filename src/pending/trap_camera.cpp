// No trap is running.
#include "game/asks/traps.h"

bool ApTrap_ReversesCamera() { return false; }
bool ApTrap_MirrorsView() { return false; }
bool ApTrap_RivalsSurge() { return false; }
