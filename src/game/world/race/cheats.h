// The effects of the menu's cheats on a race.
#pragma once
#include "core/types.h"

struct Driver;

bool Cheats_IsOn(u32 cheat);         // cheat: a GameMode2::Cheat... bit; false if the cheat doesn't work in this kind of race
void Cheats_Step(Driver& driver);    // call once a frame for each player's kart
i32 Cheats_TerrainFor(i32 terrain);  // returns ice for all ground except water while the cheat for icy tracks is on, else `terrain` itself
