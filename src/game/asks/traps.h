// Traps that the race itself asks for.
#pragma once

bool ApTrap_ReversesCamera();  // of the first player
bool ApTrap_MirrorsView();     // of the first player
bool ApTrap_RivalsSurge();     // computer karts drive half as far again
