// Keeps config.ini as it is during runs that use the settings of another player.
#pragma once

void ConfigIni_Hold(bool isHeld = true);  // true: config.ini isn't written until a call with false
bool ConfigIni_IsHeld();
