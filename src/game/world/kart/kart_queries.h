// Small functions about karts and hubs that code in many folders uses.
#pragma once
#include "game/engine/driver.h"

bool Kart_IsFree(const Driver& driver);       // true: the kart drives, slides or stands; false, for example, in a spin, under the mask or before the start
i32 Adventure_CurrentHubIndex();              // the hub that is open, from 0 (Prism Hollow) to 4; -1 outside the hubs
u32 PlayerColour_Fade(const Driver& driver);  // colour of the kart's marker on the small map after a hit: green or red, fading to grey
