// For runs that play with the settings of somebody else.
#pragma once

void ConfigIni_Hold(bool isHeld = true);  // from here on config.ini is not written any more
bool ConfigIni_IsHeld();                  // nor is anything else that the player has chosen
