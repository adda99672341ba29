// Arrows over the karts of the other players in a split screen.
#pragma once

struct Driver;

void Hud_DrawPlayerArrows(const Driver& driver);  // driver: the player in whose view the arrows appear
