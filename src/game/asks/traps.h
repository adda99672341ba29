// Which traps of the multiworld run now, and what they act on. All functions return false while no trap runs.
#pragma once
#include "core/ids/item.h"

struct Driver;

// Answered in ap/runtime/traps.cpp
bool ApTrap_Runs(ids::Trap::Type trap);
bool ApTrap_Bends(const Driver& kart, ids::Trap::Type trap);  // the trap runs and acts on this kart

bool ApTrap_FlipsView();  // the first player's picture is mirrored or upside down, so its triangles turn the other way round

// True: the trap Item Reroll needs another weapon than this one. Call again with each new weapon.
bool ApTrap_RefusesWeapon(const Driver& kart, i32 weapon);
