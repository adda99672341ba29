// Which traps of the multiworld run now, and what they act on. All functions return false while no trap runs.
#pragma once
#include "core/ids/item.h"

struct Driver;

// Answered in ap/runtime/traps.cpp
bool ApTrap_Runs(ids::Trap::Type trap);
bool ApTrap_Bends(const Driver& kart, ids::Trap::Type trap);  // true: the trap runs, and this is the first player's kart; always false for other karts

bool ApTrap_FlipsView();  // true: a trap mirrors the first player's picture or turns it upside down

// True: the trap Item Reroll has just taken this weapon from the kart, so another one is needed. Call again with each new weapon until the result is false.
bool ApTrap_RefusesWeapon(const Driver& kart, i32 weapon);
