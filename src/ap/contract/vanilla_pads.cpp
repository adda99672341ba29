/*
 * Compares the rules of a plan's pads with a fixed table and refuses the plan at the first pad
 * that differs. Expected counts are first lowered to what the goal's item supply can give, so the
 * table states upper limits, not exact numbers.
 */
#include "ap/contract/vanilla_pads.h"

#include "ap/contract/item_groups.h"

#include <algorithm>

namespace {

struct VanillaPad {
    i32 pad;
    ItemGroup items;
    i32 count;
};
constexpr ItemGroup just(i32 family) { return {family, family + 1}; }
constexpr i32 GemPad = 17;  // this pad requires Gems of different colours
constexpr std::array<VanillaPad, 27> VanillaPads{{
    {3, Trophies, 0},
    {6, Trophies, 0},
    {9, Trophies, 1},
    {8, Trophies, 3},
    {14, Trophies, 4},
    {4, Trophies, 4},
    {5, Trophies, 6},
    {0, Trophies, 7},
    {2, Trophies, 8},
    {1, Trophies, 9},
    {12, Trophies, 10},
    {15, Trophies, 11},
    {7, Trophies, 14},
    {10, Trophies, 12},
    {11, Trophies, 12},
    {13, Trophies, 15},
    {21, Keys, 1},
    {19, Keys, 2},
    {23, Keys, 3},
    {18, Keys, 4},
    {16, just(ids::Items::SapphireRelic), 10},
    {GemPad, Gems, 5},
    {100, just(ids::Items::RedToken), 4},
    {101, just(ids::Items::GreenToken), 4},
    {102, just(ids::Items::BlueToken), 4},
    {103, just(ids::Items::YellowToken), 4},
    {104, just(ids::Items::PurpleToken), 4},
}};

// With 10 in the table and 7 copies in the supply, the rule must ask for 7. For the gem pad the
// number of different items is the limit instead of the copies, and only its rule may be marked
// distinct. If the expected count is 0, the pad must have no rule at all; a rule with count 0 is
// refused.
bool isFirstStageRight(const PlanPad& pad, const VanillaPad& vanilla, const PlanGoal& goal) {
    const ItemSupply supply = ItemSupply_Of(goal, vanilla.items);
    const bool isGemPad = vanilla.pad == GemPad;
    const i64 count = std::min<i64>(vanilla.count, isGemPad ? static_cast<i64>(supply.items.size()) : supply.copies);
    if (!count) return !pad.rule.present;
    return pad.rule.present && pad.rule.families == supply.families && pad.rule.count == count && pad.rule.distinct == isGemPad;
}

// A pad's later races require one Key more than the player needs to reach the pad, but never more Keys than the seed has.
bool isSecondStageRight(const PlanPad& pad, const PlanGoal& goal) {
    // With 4 Keys in the supply, a pad with `keys` 2 must ask for 3, and one with `keys` 4 must
    // still ask for 4.
    const ItemSupply keys = ItemSupply_Of(goal, Keys);
    const PlanPad::Rule& rule = pad.secondStageRule;
    return rule.present && rule.families == keys.families && rule.count == std::min<i64>(keys.copies, pad.keys + 1);
}

}  // namespace

void ContentPlan_CheckVanillaPadRequirements(const ContentPlan& plan) {
    // A single two-stage pad anywhere in the plan makes the second rule compulsory for all pads
    // that have an entry and at least two modes. Without one, second rules aren't looked at.
    const bool hasStages = std::ranges::any_of(plan.pads, &PlanPad::twoStage);
    for (const PlanPad& pad : plan.pads) {
        if (!pad.hasEntry) continue;
        const auto vanilla = std::ranges::find(VanillaPads, pad.physical, &VanillaPad::pad);
        ContentPlan_Require(isFirstStageRight(pad, *vanilla, plan.goal), "vanilla stage 1 requirements do not match the physical pads");
        ContentPlan_Require(!hasStages || pad.modeCount < 2 || isSecondStageRight(pad, plan.goal),
                            "vanilla stage 2 requirements do not match the physical pads");
    }
}
