// Item counts of the seed, what the garages require, and what wins the seed.
#pragma once
#include "core/types.h"
#include <array>
#include <map>

struct PlanItemFamily {
    i32 base = 0, extra = 0;                     // base: copies that requirements may count on; extra: further copies
    i32 startFromPool = 0, startAdditional = 0;  // items held from the start: taken out of these copies, or given in addition
    i32 remaining = 0, receiptCap = 0;           // remaining: copies at random locations; receiptCap: the most that the player can receive
};
struct PlanGarageRule {
    i32 kind = 0, count = 0;  // kind: ids::RequirementKind; 0: open garage
    i32 family = -1;          // colour or tier; -1: the kind has none
};
struct PlanGoal {
    static constexpr int Families = 15, Garages = 4;  // the families run from Trophy to Key
    std::array<PlanItemFamily, Families> families{};
    std::array<PlanGarageRule, Garages> garages{};
    i32 zyroxKeys = 0;           // Keys that open Zyrox's garage; 0: none are needed
    bool zyroxAsksGems = false;  // true: where Zyrox's races require the goal's bosses, they also require the goal's Gems
    i32 gemCount = 0, gemMask = 0, quennaCount = 0;
};
