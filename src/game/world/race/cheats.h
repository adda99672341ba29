// What the cheats of the menu do to a race.
#pragma once
#include "core/types.h"

struct Driver;

bool Cheats_IsOn(u32 cheat);         // one GameMode2::Cheat...; some work neither in adventures nor in time trials
void Cheats_Step(Driver& driver);    // once a frame, for a player's kart
i32 Cheats_TerrainFor(i32 terrain);  // Terrain on which a player's kart drives
