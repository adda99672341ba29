// Questions about the running game that the multiworld, the menus and the level's objects ask.
#pragma once
#include "game/engine/driver.h"

bool Kart_IsFree(const Driver& driver);       // it drives or stands, and nothing holds it
i32 Adventure_CurrentHubIndex();              // 0 to 4; -1 outside the hubs
u32 PlayerColour_Fade(const Driver& driver);  // of its marker, after a hit given or taken
