// What the multiworld, the menus and the level's objects ask about karts and hubs.
#pragma once
#include "game/engine/driver.h"

bool Kart_IsFree(const Driver& driver);       // true: the kart drives or stands, and nothing holds it
i32 Adventure_CurrentHubIndex();              // 0 to 4; -1 outside the hubs
u32 PlayerColour_Fade(const Driver& driver);  // colour of the kart's marker: green or red after a hit, then fading to grey
