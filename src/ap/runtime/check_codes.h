// The game names a check by a small number, its code (ids::CheckCode). This file finds the room's location for a code, and the state of a pad's letters.
#pragma once
#include "core/types.h"
#include <array>
#include <vector>

struct PlanPad;

i64 ApLocation_ResolveId(i32 code);  // location of the code's check; -1: none. The player's slot may lack the location: ask `ApSession_IsSlotLocation`

struct LetterState {
    std::array<i64, 3> locations{-1, -1, -1};
    std::array<bool, 3> received{};  // true: the letter has arrived as an item; stays false if the seed has no item for it
};
LetterState ApEntry_LetterState(const PlanPad* pad);
