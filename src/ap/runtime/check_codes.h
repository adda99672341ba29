// The game speaks of a check by a small number, its code (ids::CheckCode). Here it becomes the room's location, if the seed has that check.
#pragma once
#include "core/types.h"
#include <array>
#include <vector>

struct PlanPad;

i64 ApLocation_ResolveId(i32 code);  // -1 none; cheap enough for every frame

struct LetterState {
    std::array<i64, 3> locations{-1, -1, -1};
    std::array<bool, 3> received{};  // the letters themselves, as items
};
LetterState ApEntry_LetterState(const PlanPad* pad);
