// The items that a seed hands out in numbers, and what wins it.
#pragma once
#include "core/types.h"
#include <array>
#include <map>

struct PlanItemFamily {
    i32 base = 0, extra = 0;                     // copies in the seed, and further ones
    i32 startFromPool = 0, startAdditional = 0;  // held from the start: taken out of the pool, or on top of it
    i32 remaining = 0, receiptCap = 0;           // left to be found; the most that the player can get
};
struct PlanGarageRule {
    i32 kind = 0, count = 0;  // ids::RequirementKind, 0 when the garage is open
    i32 family = -1;          // colour or tier
};
struct PlanGoal {
    static constexpr int Families = 15, Garages = 4;  // families: from the trophy to the key
    std::array<PlanItemFamily, Families> families{};
    std::array<PlanGarageRule, Garages> garages{};
    i32 zyroxKeys = 0;           // that Zyrox's garage asks for
    bool zyroxAsksGems = false;  // those of the goal, beside its bosses
    i32 gemCount = 0, gemMask = 0, quennaCount = 0;
};
