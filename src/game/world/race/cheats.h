// The effects of the menu's cheats on a race.
#pragma once
#include "core/types.h"

struct Driver;

bool Cheats_IsOn(u32 cheat);         // true: the cheat is on and works in this kind of race; cheat: a GameMode2::Cheat... bit
void Cheats_Step(Driver& driver);    // call once a frame for each player's kart; refills the weapon, fruit and other effects that the cheats keep up
i32 Cheats_TerrainFor(i32 terrain);  // returns ice for dry ground while the cheat for icy tracks is on, else `terrain` itself
