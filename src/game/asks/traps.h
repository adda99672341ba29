// Traps of the multiworld bend how the first player's kart drives, what it may do and how it is seen. The game asks here at each such place; nothing that a
// trap bends is stored in the kart. Without a trap every answer is no.
#pragma once
#include "core/ids/item.h"

struct Driver;

// Answered in ap/runtime/traps.cpp
bool ApTrap_Runs(ids::Trap::Type trap);
bool ApTrap_Bends(const Driver& kart, ids::Trap::Type trap);  // it runs, and this is the kart that it is for

bool ApTrap_FlipsView();  // the first player's picture is mirrored or upside down: its triangles turn the other way round

// A reroll shall bring another weapon than before. It gives in when there is no other.
bool ApTrap_RefusesWeapon(const Driver& kart, i32 weapon);
