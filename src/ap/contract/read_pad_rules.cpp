// Reads what the pads require, and refuses requirements that the seed's items can't meet.
#include "ap/contract/item_groups.h"
#include "ap/contract/plan_sections.h"
#include "ap/contract/vanilla_pads.h"

namespace {

constexpr i32 MostKeys = 4, MostDrawn = 99, FewestCeiling1 = 8, FewestCeiling2 = 4;
// Rules hold their item families as a bit mask, with bit n for family n. A mask equal to KeyBit is
// a rule about Keys alone.
constexpr u32 KeyBit = 1u << ids::Items::Key;
using Requirements = std::map<i32, std::string>;

// Finds the pad by its physical number; null if there is none or if it holds no entry. The result
// points into plan.pads, so callers write rules through it.
PlanPad* padOf(ContentPlan& plan, i32 physical) {
    const auto pad = std::find_if(plan.pads.begin(), plan.pads.end(), [physical](const PlanPad& one) { return one.physical == physical; });
    return pad == plan.pads.end() || !pad->hasEntry ? nullptr : &*pad;
}

class PadRules {
public:
    explicit PadRules(ReaderTables& tables) : m_tables(tables), m_goal(tables.plan.goal) {}

    // First makes sure that each requirement has a fitting pad, then reads the rules, then judges
    // them. The later steps use the result of padOf without a null test and depend on the first
    // one.
    void run() {
        const bool isVanilla = m_tables.padRequirementMode == PadRequirementMode::Vanilla;
        for (const Requirements* family : {&m_tables.stage1Requirements, &m_tables.manualRequirements})
            for (const auto& [pad, id] : *family) ContentPlan_Require(padOf(m_tables.plan, pad), "manual requirement without an occupied pad");
        for (const auto& [pad, id] : m_tables.stage2Requirements) {
            const PlanPad* used = padOf(m_tables.plan, pad);
            ContentPlan_Require(used && used->twoStage, "second-stage requirement without a pad that uses it");
        }
        // Stage 1 requirements come second, so they replace a manual one on the same pad.
        for (const Requirements* family : {&m_tables.manualRequirements, &m_tables.stage1Requirements})
            for (const auto& [pad, id] : *family) padOf(m_tables.plan, pad)->rule = readRule(id, true);
        for (const auto& [pad, id] : m_tables.stage2Requirements) padOf(m_tables.plan, pad)->secondStageRule = readRule(id, false);

        ContentPlan_Require(!isVanilla || m_tables.manualRequirements.empty(), "manual rules need a random pad requirement mode");
        // Vanilla rules go to their own check. In the other modes the count ceilings apply only if
        // the plan has pad_requirements.
        if (isVanilla)
            ContentPlan_CheckVanillaPadRequirements(m_tables.plan);
        else if (m_tables.root.contains("pad_requirements"))
            checkDrawnRules();
    }

private:
    PlanPad::Rule readRule(const std::string& id, bool isFirstStage) const {
        const Json& record = *m_tables.requirements.at(id);
        ContentPlan_CheckRecordFields(record, {"id", "predicate"});
        const Json& predicate = record.at("predicate");
        const Json& op = predicate.at("op");
        const bool isDistinct = op == "distinct";
        // An op other than "count" or "distinct" goes to supplyOfSum, which refuses it unless it
        // is "sum".
        const ItemSupply supply = op == "count" ? supplyOfItem(predicate) : isDistinct ? supplyOfColours(predicate, isFirstStage) : supplyOfSum(predicate);
        const i32 count = ReadDemandedCount(predicate);
        // Only base copies count as supply. If the base copies of the demanded items add up to 16,
        // a count of 17 is refused, even if the seed has extra copies.
        ContentPlan_Require(supply.families && count <= supply.copies, "pad rule count outside the base supply");
        ContentPlan_Require(m_tables.padRequirementMode != PadRequirementMode::RandomWithoutFourKeys || supply.families != KeyBit || count < MostKeys,
                            "random_without_4_keys asks for 4 Keys");
        return {.present = true, .distinct = isDistinct, .count = count, .families = supply.families};
    }

    ItemSupply supplyOfItem(const Json& predicate) const {
        ContentPlan_CheckRecordFields(predicate, {"op", "item", "count"});
        const i32 family = ReadItemFamily(predicate.at("item"));
        return {.families = 1u << family, .copies = m_goal.families[static_cast<std::size_t>(family)].base};
    }

    ItemSupply supplyOfColours(const Json& predicate, bool isFirstStage) const {
        ContentPlan_Require(m_tables.padRequirementMode == PadRequirementMode::Vanilla && isFirstStage, "a distinct rule is only a vanilla stage 1");
        ContentPlan_CheckRecordFields(predicate, {"op", "items", "count"});
        ItemSupply gems = ItemSupply_Of(m_goal, Gems);
        ContentPlan_Require(predicate.at("items") == gems.items, "distinct rule items are not the base Gem colours");
        // A distinct rule counts colours and not copies, so the supply is the number of Gem items.
        gems.copies = static_cast<i64>(gems.items.size());
        return gems;
    }

    ItemSupply supplyOfSum(const Json& predicate) const {
        ContentPlan_Require(predicate.at("op") == "sum", "unsupported manual predicate");
        ContentPlan_CheckRecordFields(predicate, {"op", "items", "count"});
        const Json& items = predicate.at("items");
        ContentPlan_Require(items.is_array() && !items.empty() && items.size() <= 5, "sum rule item list");
        // The list must equal a group's base items in family order; a part of a group or a mix of
        // two groups matches none.
        for (const ItemGroup group : SummedGroups)
            if (ItemSupply supply = ItemSupply_Of(m_goal, group); items == supply.items) return supply;
        ContentPlan_Refuse("sum rule items are not exactly one family's base items");
    }

    // An upper limit for the counts that the seed's generator may choose.
    i64 ceilingOf(const PlanPad::Rule& rule, i32 fewest) const {
        if (rule.families == KeyBit) return MostKeys;
        // A rule for one item of a group gets the ceiling of the whole group. In stage 1, a group
        // with 5 base copies gives max(8, 5) = 8, and one with 120 copies gives min(99, 120) = 99.
        for (const ItemGroup group : SummedGroups)
            if (const ItemSupply supply = ItemSupply_Of(m_goal, group); rule.families & supply.families)
                return std::min<i64>(MostDrawn, std::max<i64>(fewest, supply.copies));
        // Rules outside the summed groups are measured by the Trophy supply.
        return std::min<i64>(MostDrawn, std::max<i64>(fewest, ItemSupply_Of(m_goal, Trophies).copies));
    }

    void checkDrawnRules() const {
        for (const auto& [pad, id] : m_tables.stage1Requirements) {
            const PlanPad::Rule& rule = padOf(m_tables.plan, pad)->rule;
            ContentPlan_Require(rule.count <= ceilingOf(rule, FewestCeiling1), "a drawn stage 1 asks above its count ceiling");
        }
        for (const auto& [pad, id] : m_tables.stage2Requirements) {
            // If stage 2 accepts all families of stage 1 and asks for no more items, whoever opens
            // stage 1 has already met stage 2. So 3 then 3 of the same family is refused, while 3
            // then 4 passes. A family that only stage 1 accepts also lets the pair pass, whatever
            // the counts.
            const PlanPad::Rule &first = padOf(m_tables.plan, pad)->rule, &second = padOf(m_tables.plan, pad)->secondStageRule;
            ContentPlan_Require(second.count <= ceilingOf(second, FewestCeiling2), "a drawn stage 2 asks above its count ceiling");
            // Stage 2 is compared only with a stage 1 that the generator has chosen.
            ContentPlan_Require(!m_tables.stage1Requirements.contains(pad) || first.count < second.count || (first.families & ~second.families),
                                "a stage 2 asks no more than its stage 1");
        }
    }

    ReaderTables& m_tables;
    PlanGoal& m_goal;
};

// Tells whether a pad is open with just the starting items. The tests run from the broadest to the
// narrowest: fixed first pads, vanilla requirements, Keys, no rule, and at last the rule's count.
bool opensAtStart(const ReaderTables& tables, const PlanPad& pad) {
    constexpr std::array<i32, 4> firstPads{3, 6, 8, 9};
    const bool hasRules = tables.root.contains("pad_requirements");
    if (hasRules && std::find(firstPads.begin(), firstPads.end(), pad.physical) != firstPads.end()) return true;
    if (hasRules && tables.padRequirementMode == PadRequirementMode::Vanilla) return true;
    if (pad.keys) return false;
    if (!pad.rule.present) return true;
    // Sums the starting copies of the families that the rule accepts, both those from the pool and
    // the additional ones. One of each makes 2, which opens a pad that asks for 2.
    i64 held = 0;
    for (i32 family = 0; family < PlanGoal::Families; ++family) {
        const PlanItemFamily& items = tables.plan.goal.families[static_cast<std::size_t>(family)];
        if (pad.rule.families & (1u << family)) held += items.startFromPool + items.startAdditional;
    }
    return pad.rule.count <= held;
}

// Runs after PadRules, because opensAtStart looks at the rules that PadRules writes into the pads.
void checkRacerLocks(const ReaderTables& tables) {
    i32 locks = 0, eligible = 0;
    for (const PlanPad& pad : tables.plan.pads) {
        const bool canBeLocked = pad.hasEntry && !opensAtStart(tables, pad);
        // A negative racerLock means no lock. This holds even without a racers record, unlike the
        // count below.
        ContentPlan_Require(canBeLocked || pad.racerLock < 0, "a racer lock on a pad that opens at the start or holds no entry");
        locks += pad.racerLock >= 0;
        eligible += canBeLocked;
    }
    const PlanRacers& racers = tables.plan.racers;
    // With 10 requested locks and 6 eligible pads there must be exactly 6 locks.
    ContentPlan_Require(!racers.present || locks == std::min(racers.requestedLocks, eligible), "racer lock count is not min(requested_locks, eligible pads)");
}

}  // namespace

// Collects the base items of a group; group.end is not included. Families without base copies are
// left out, so bases of 1, 0 and 2 give two items and 3 copies. The items come in family order,
// and the goal and pad rules compare their lists with that order. The goal's families must already
// be filled from the ledger.
ItemSupply ItemSupply_Of(const PlanGoal& goal, ItemGroup group) {
    ItemSupply supply;
    for (i32 family = group.first; family < group.end; ++family) {
        const i32 copies = goal.families[static_cast<std::size_t>(family)].base;
        if (!copies) continue;
        supply.items.push_back(ids::Items::id(family));
        supply.families |= 1u << family;
        supply.copies += copies;
    }
    return supply;
}

void PlanSection_PadRules(ReaderTables& tables) {
    PadRules(tables).run();
    checkRacerLocks(tables);
}
