// Finds the room's locations for checks that the game names by a code.
#pragma once
#include "core/types.h"
#include <array>
#include <vector>

struct PlanPad;

i64 ApLocation_ResolveId(i32 code);  // -1: none. The player's slot may lack the location

struct LetterState {
    std::array<i64, 3> locations{-1, -1, -1};
    std::array<bool, 3> received{};  // true: the letter was received as an item
};
LetterState ApEntry_LetterState(const PlanPad* pad);
