// Traps of the multiworld that run now.
#pragma once
#include "core/ids/item.h"

struct Driver;

// Answered in ap/runtime/traps.cpp
bool ApTrap_Runs(ids::Trap::Type trap);
bool ApTrap_Bends(const Driver& kart, ids::Trap::Type trap);  // true: the trap runs, and this is the first player's kart

bool ApTrap_FlipsView();  // true: a trap mirrors the first player's picture or turns it upside down

// True: a trap refuses this weapon. Call with further weapons until the result is false.
bool ApTrap_RefusesWeapon(const Driver& kart, i32 weapon);
