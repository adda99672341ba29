// Traps of the multiworld change how the first player's kart drives, what the kart may do and how it is seen. The game asks here wherever a trap can act; the
// kart itself stores nothing of a trap. Without a trap every answer is no.
#pragma once
#include "core/ids/item.h"

struct Driver;

// Answered in ap/runtime/traps.cpp
bool ApTrap_Runs(ids::Trap::Type trap);
bool ApTrap_Bends(const Driver& kart, ids::Trap::Type trap);  // the trap runs, and hits this kart

bool ApTrap_FlipsView();  // the first player's picture is mirrored or upside down, so its triangles turn the other way round

// A reroll has to bring another weapon than before, unless there is no other.
bool ApTrap_RefusesWeapon(const Driver& kart, i32 weapon);
