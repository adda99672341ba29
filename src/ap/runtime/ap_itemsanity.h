// Weapons that have to be found in the multiworld before crates give them.
#pragma once
#include "core/types.h"

struct Driver;

i32 ApItemsanity_Roulette(Driver* driver, i32 weapon, i32 roll);  // the weapon it gets instead; Weapon::None when none is open
