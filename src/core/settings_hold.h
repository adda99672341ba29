// Keeps the player's settings as they are during runs that use somebody else's.
#pragma once

void ConfigIni_Hold(bool isHeld = true);  // true: config.ini isn't written from now on
bool ConfigIni_IsHeld();                  // true: nothing that the player chooses may be saved
