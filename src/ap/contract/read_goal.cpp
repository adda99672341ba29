// Reads what wins the seed, and checks how many items the seed has.
#include "ap/contract/item_groups.h"
#include "ap/contract/plan_sections.h"
#include "ap/contract/raced_tracks.h"

namespace {

constexpr i32 MostChecks = 16384, MostQuenna = 5000, ShopHubs = 5;

void checkCapacity(const ReaderTables& tables) {
    const Json& items = tables.root.at("items");
    const PlanBosses& bosses = tables.plan.bosses;
    const i32 filler = ContentPlan_ReadExactInteger(items.at("filler_count"), 0, MostChecks);
    // Becomes 1 for a Zyrox goal of 1 or 2 and 0 otherwise, so that it can be added to the slot
    // counts below.
    const i32 goalChecks = bosses.present && (bosses.zyroxGoal == 1 || bosses.zyroxGoal == 2);
    ContentPlan_Require(filler >= goalChecks, "the Zyrox goal check needs one filler slot");
    const PlanQuennaShop& shop = tables.plan.shop;
    // If the shop excludes progression, plain filler and the remaining copies of Filler rows must
    // together cover the slots of all hubs and the goal check. With 4 slots and a Zyrox goal of 1
    // that is 5 * 4 + 1 = 21 copies.
    ContentPlan_Require(!shop.slots || !shop.progressionExcluded || filler + tables.items.filler >= ShopHubs * shop.slots + goalChecks,
                        "quenna_shop excluded: not enough non-progression copies for the shop slots");
    const auto checks = static_cast<i64>(tables.plan.locations.size());
    const i32 coded = ContentPlan_ReadExactInteger(items.at("coded_checks"), 0, MostChecks),
              traps = ContentPlan_ReadExactInteger(items.at("trap_count"), 0, MostChecks);
    // With 100 locations, 10 locked and 60 remaining copies, filler_count has to be 30.
    // tables.items.filler is left out of the sum because its copies are already part of remaining.
    // Traps are a share of filler_count, not an addition to it.
    ContentPlan_Require(coded == checks && items.at("locked_checks") == tables.items.locked &&
                            filler + tables.items.remaining + tables.items.locked == checks && traps <= filler,
                        "item/check capacity mismatch");
}

void checkFixedItems(const ReaderTables& tables) {
    const PlanBosses& bosses = tables.plan.bosses;
    const auto hasGemCup = [&tables](int colour) { return tables.entries.contains("entry/gem_cup:" + std::to_string(colour)); };
    // Gem Cups are numbered by colour from 0, so GemCups - 1 is the last one.
    ContentPlan_Require(!bosses.gauntlet || hasGemCup(GemCups - 1), "bosses.gauntlet needs the Purple Gem Cup");
    ContentPlan_Require(!tables.fixedItems.keys || bosses.present, "fixed_items.keys needs boss garages");
    for (int colour = 0; colour < GemCups; ++colour)
        ContentPlan_Require(!tables.fixedItems.gems || hasGemCup(colour), "fixed_items.gems needs all five Gem Cups");
    ContentPlan_Require(!tables.fixedItems.zyrox1Filler || (bosses.present && bosses.zyroxGoal == PlanBosses::ZyroxBoth && bosses.zyroxOptional),
                        "fixed_items.zyrox_1_filler belongs to zyrox_goal 101_percent with zyrox_1_optional");
}

// Finds the goal's condition with this "op"; null: not found. repeated: text of the refusal if there are several.
const Json* findArm(const Json& goal, const char* op, const char* repeated) {
    // A goal with a single condition has no "all" around it, so the goal itself can be the arm.
    // Otherwise the direct terms of an "all" are searched, but nothing nested deeper. The result
    // points into the goal's JSON.
    if (goal.at("op") == op) return &goal;
    const Json* terms = ContentPlan_Member(goal, "terms");
    if (goal.at("op") != "all" || !terms || !terms->is_array()) return nullptr;
    const Json* arm = nullptr;
    for (const Json& term : *terms) {
        const Json* own = ContentPlan_Member(term, "op");
        if (!own || *own != op) continue;
        ContentPlan_Require(!arm, repeated);
        arm = &term;
    }
    return arm;
}

Json checkedTerm(Json locations, i32 count) { return {{"op", "checked"}, {"locations", std::move(locations)}, {"count", count}}; }

void readGoal(ReaderTables& tables) {
    PlanGoal& out = tables.plan.goal;
    const PlanBosses& bosses = tables.plan.bosses;
    const Json& goal = tables.root.at("goal");
    ContentPlan_Require(goal.is_object() && goal.contains("op"), "unsupported goal predicate");
    constexpr const char* wrongGems = "goal must count selected distinct base Gems";

    const ItemSupply gems = ItemSupply_Of(out, Gems);
    // Moves the Gem bits down so that the first Gem family is bit 0; base Gems in the first and
    // third family give 5. This happens even if the goal has no Gem arm.
    out.gemMask = static_cast<i32>(gems.families >> Gems.first);
    const Json* gemArm = findArm(goal, "distinct", "two Gem arms in the goal");
    if (gemArm) {
        ContentPlan_CheckRecordFields(*gemArm, {"op", "items", "count"});
        out.gemCount = ContentPlan_ReadExactInteger(gemArm->at("count"), 1, GemCups);
        ContentPlan_Require(gemArm->at("items") == gems.items && out.gemCount <= static_cast<i32>(gems.items.size()), wrongGems);
    }
    const Json* fruitArm = findArm(goal, "quenna_banked", "two Quenna arms in the goal");
    if (fruitArm) {
        ContentPlan_CheckRecordFields(*fruitArm, {"op", "count"});
        out.quennaCount = ContentPlan_ReadExactInteger(fruitArm->at("count"), 1, MostQuenna);
    }

    Json terms = Json::array();
    using ids::Loc::boss;
    // Zyrox goal 1 asks for boss(4) and goal 2 for boss(5). Other values add no term of this kind.
    if (bosses.present && (bosses.zyroxGoal == 1 || bosses.zyroxGoal == 2)) terms.push_back(checkedTerm({boss(3 + bosses.zyroxGoal)}, 1));
    if (bosses.present && bosses.bossesRequired) tables.bossTerms.push_back(checkedTerm({boss(0), boss(1), boss(2), boss(3)}, bosses.bossesRequired));
    if (gemArm) tables.bossTerms.push_back(*gemArm);
    terms.insert(terms.end(), tables.bossTerms.begin(), tables.bossTerms.end());
    if (fruitArm) terms.push_back(*fruitArm);
    // The arms were only searched for, so a term that the search skipped is caught here: the whole
    // goal must equal the one rebuilt from the bosses record and the arms found.
    ContentPlan_Require(!terms.empty() && goal == ContentPlan_FoldTerms(terms), bosses.present ? "goal does not match the bosses record" : wrongGems);
}

}  // namespace

void PlanSection_Goal(ReaderTables& tables) {
    checkCapacity(tables);
    checkFixedItems(tables);
    readGoal(tables);
}
