// Small functions about karts and hubs.
#pragma once
#include "game/engine/driver.h"

bool Kart_IsFree(const Driver& driver);       // true: the kart drives, slides or stands
i32 Adventure_CurrentHubIndex();              // 0 (Prism Hollow) to 4; -1: outside the hubs
u32 PlayerColour_Fade(const Driver& driver);  // colour of the kart's marker on the small map after a hit: green or red, fading to grey
