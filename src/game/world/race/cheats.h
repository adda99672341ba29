// The effects of the menu's cheats on a race.
#pragma once
#include "core/types.h"

struct Driver;

bool Cheats_IsOn(u32 cheat);         // cheat: a GameMode2::Cheat...; some don't work in adventures and time trials
void Cheats_Step(Driver& driver);    // once a frame, for a player's kart
i32 Cheats_TerrainFor(i32 terrain);  // ice instead of dry ground, if the cheat for icy tracks is on; otherwise `terrain`
