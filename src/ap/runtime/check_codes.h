// The game names a check by a small number, its code (ids::CheckCode). This file finds the room's location for a code, if the seed has that check, and the
// state of a pad's letters.
#pragma once
#include "core/types.h"
#include <array>
#include <vector>

struct PlanPad;

i64 ApLocation_ResolveId(i32 code);  // -1: no such check; fast enough to call every frame

struct LetterState {
    std::array<i64, 3> locations{-1, -1, -1};
    std::array<bool, 3> received{};  // whether each letter was received as an item
};
LetterState ApEntry_LetterState(const PlanPad* pad);
