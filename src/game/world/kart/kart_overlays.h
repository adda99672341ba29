// What the screen shows about karts: the held item, and arrows over the opponents of a split screen.
#pragma once
#include "game/engine/driver.h"

void Hud_DrawItemIcon(i32 x, i32 y, u32 colour, Driver* driver);
void Hud_DrawPlayerArrows(const Driver& driver);  // in the view of that player
void Kart_DrawWarpRing(const Driver& driver);     // around a kart that leaves through a warp pad, in every view
