// Reads what the bosses' garages and Zyrox's races require.
#include "ap/contract/item_groups.h"
#include "ap/contract/plan_sections.h"

namespace {

namespace RequirementKind = ids::RequirementKind;
// Checks the conditions of the boss garages and of Zyrox's races, and stores the garages' rules in
// the plan's goal. Each garage's predicate is read into a rule and held against the base item
// supply and the pad requirement mode. For Zyrox's races it goes the other way: the records they
// must have are built from the bosses' settings and the goal's boss terms, then compared with the
// plan's records. The goal's item families, the bosses and the boss terms must therefore be read
// before this.
constexpr i32 TrophiesOfGarage = 4, MostGarageKeys = 3;
constexpr const char* NoRecord = "a boss garage has no requirement record";
// The one accepted form of a free condition. Predicates are compared with it as whole JSON values,
// so an additional field makes them differ.
const Json Always = {{"op", "always"}};

// A garage's rule with the number of base copies that can meet it. The supply is only needed to
// check the count and isn't stored in the plan.
struct Demand {
    PlanGarageRule rule;
    i64 supply;
};

// Reads a condition on a single item. The item's family decides the kind of rule, and for kinds
// with colours or tiers also which one is asked.
Demand demandOfItem(const PlanGoal& goal, const Json& predicate) {
    ContentPlan_CheckRecordFields(predicate, {"op", "item", "count"});
    const i32 family = ReadItemFamily(predicate.at("item"));
    struct {
        ItemGroup group;
        RequirementKind::Type kind;
        bool hasColours;
    } static constexpr kinds[] = {{Trophies, RequirementKind::Trophies, false},
                                  {Relics, RequirementKind::RelicTier, true},
                                  {Tokens, RequirementKind::TokenColour, true},
                                  {Gems, RequirementKind::GemColour, true},
                                  {Keys, RequirementKind::Keys, false}};
    // Takes the first group that ends above the family, so the rows must stay in ascending order
    // of their ends, and the family must lie below the end of Keys.
    const auto kind = std::find_if(std::begin(kinds), std::end(kinds), [family](const auto& one) { return family < one.group.end; });
    // The family is stored as an offset in its group, so the second Token colour gives 1. Trophies
    // and Keys have no colours and get -1.
    return {.rule = {.kind = kind->kind, .count = ReadDemandedCount(predicate), .family = kind->hasColours ? family - kind->group.first : -1},
            .supply = goal.families[static_cast<std::size_t>(family)].base};
}

// Reads a condition on a whole group of items by comparing its list with the base items of each
// summed group in turn.
Demand demandOfSum(const PlanGoal& goal, const Json& predicate) {
    ContentPlan_CheckRecordFields(predicate, {"op", "items", "count"});
    constexpr std::array kinds{RequirementKind::AllRelics, RequirementKind::AllTokens, RequirementKind::AllGems};  // in the order of SummedGroups
    for (std::size_t i = 0; i < kinds.size(); ++i) {
        const ItemSupply supply = ItemSupply_Of(goal, SummedGroups[i]);
        // The list must be equal, including its order. A group with fewer than two base items
        // can't be asked as a sum.
        if (supply.items.size() >= 2 && predicate.at("items") == supply.items)
            return {.rule = {.kind = kinds[i], .count = ReadDemandedCount(predicate), .family = -1}, .supply = supply.copies};
    }
    ContentPlan_Refuse("garage sum requirement items are not exactly one family's base items");
}

// Turns one garage's predicate into a rule, or refuses the plan. Only the first case below accepts
// a free garage; after it the predicate must be a count or a sum.
PlanGarageRule readGarage(const ReaderTables& tables, i32 garage, const Json& predicate) {
    const PlanGoal& goal = tables.plan.goal;
    const i32 trophies = goal.families[ids::Items::Trophy].base;
    const bool isVanilla = tables.padRequirementMode == PadRequirementMode::Vanilla;
    if (isVanilla && !trophies) {
        ContentPlan_Require(predicate == Always, "vanilla garages open free without base Trophies");
        // The default rule stands for a garage that asks nothing.
        return {};
    }
    const Json* op = ContentPlan_Member(predicate, "op");
    ContentPlan_Require(op && (*op == "count" || *op == "sum"), "a boss garage requirement is one item count or one family sum");
    const auto [rule, supply] = *op == "count" ? demandOfItem(goal, predicate) : demandOfSum(goal, predicate);
    const bool asksTrophies = rule.kind == RequirementKind::Trophies;
    ContentPlan_Require(rule.count <= supply, "a boss garage asks for more than the base supply");
    ContentPlan_Require(!asksTrophies || tables.root.contains("pad_requirements") || rule.count == TrophiesOfGarage,
                        "a Trophy garage asks exactly four Trophies");
    // The demand grows by four per garage and stops at the base supply. With 16 Trophies the
    // garages ask 4, 8, 12 and so on; with 10 the third asks min(10, 12) = 10.
    ContentPlan_Require(!isVanilla || (asksTrophies && rule.count == std::min(trophies, TrophiesOfGarage * (garage + 1))),
                        "vanilla garages ask the Trophy table");
    // The garage index is the lower limit, itself excluded: garage 0 may ask 1 to 3 Keys, garage 2
    // only 3.
    ContentPlan_Require(rule.kind != RequirementKind::Keys || (rule.count > garage && rule.count <= MostGarageKeys),
                        "a Key garage asks more than its hub gate and at most three");
    return rule;
}

// The relics that open Zyrox's Final Challenge: of one given tier, of any single tier, or of all tiers together.
Json relicTerm(const PlanGoal& goal, const PlanBosses& bosses) {
    // Values below 3 name a single tier, counted from the first relic family; values above 3 mean
    // all tiers together.
    constexpr i32 anyTier = 3;
    const i32 count = bosses.zyroxFinalCount;
    const auto countOf = [count](i32 family) { return Json{{"op", "count"}, {"item", ids::Items::id(family)}, {"count", count}}; };
    const auto copiesOf = [&goal](i32 family) { return goal.families[static_cast<std::size_t>(family)].base; };
    const ItemSupply all = ItemSupply_Of(goal, Relics);
    Json term;
    i64 supply = all.copies;
    if (bosses.zyroxFinalUnlock < anyTier) {
        term = countOf(Relics.first + bosses.zyroxFinalUnlock);
        supply = copiesOf(Relics.first + bosses.zyroxFinalUnlock);
    } else if (bosses.zyroxFinalUnlock == anyTier) {
        Json tiers = Json::array();
        supply = 0;
        for (i32 family = Relics.first; family < Relics.end; ++family) {
            // In this mode one tier must reach the count alone, so the supply is that of the
            // largest tier, not the sum.
            supply = std::max<i64>(supply, copiesOf(family));
            // Tiers that can't reach the count are left out. With a count of 10 and base copies of
            // 12, 8 and 10, the first and third remain. If none remains, the supply is below the
            // count and the check at the end refuses the plan.
            if (copiesOf(family) >= count) tiers.push_back(countOf(family));
        }
        term = {{"op", "any"}, {"terms", std::move(tiers)}};
    } else {
        term = {{"op", "sum"}, {"items", all.items}, {"count", count}};
    }
    ContentPlan_Require(supply >= count, "the Final Challenge relic count is above the base supply its mode can count");
    return term;
}

using Expected = std::vector<std::pair<std::string, Json>>;  // what each boss race must require: id and condition, in the order of the races

// Builds the rules for the first race and the final, in this order. The first race asks the boss
// terms only with goal 1, the final with goals 1 and 2.
Expected zyroxRules(const PlanGoal& goal, const PlanBosses& bosses, const Json& bossTerms) {
    const bool isGoal = bosses.zyroxGoal == 1 || bosses.zyroxGoal == 2;
    Expected rules;
    if (bosses.zyroxGoal == 1 && !bossTerms.empty())
        rules.emplace_back("zyrox:first", ContentPlan_FoldTerms(bossTerms));
    else
        rules.emplace_back("free", Always);
    Json last = isGoal ? bossTerms : Json::array();
    // The relics are added to the boss terms, not put in their place. With a count of 0 they
    // aren't asked, and a final without any terms is free.
    if (bosses.zyroxFinalCount) last.push_back(relicTerm(goal, bosses));
    rules.emplace_back("zyrox:final", last.empty() ? Always : ContentPlan_FoldTerms(last));
    return rules;
}

bool namesMatch(const Expected& expected, const std::vector<std::string>& named) {
    // Given both ends, equal also compares the lengths, so a missing or additional id fails, as
    // does a different order.
    return std::equal(expected.begin(), expected.end(), named.begin(), named.end(), [](const auto& rule, const std::string& id) { return rule.first == id; });
}

// Checks that the plan has exactly the expected boss and Zyrox records. Equal counts rule out
// leftover records that no race uses. The "free" record isn't counted, but if it is expected it
// must exist and match.
bool recordsMatch(const ReaderTables& tables, const Expected& expected) {
    const auto isOurs = [](const auto& record) { return record.first.starts_with("boss:") || record.first.starts_with("zyrox:"); };
    const auto ours = std::count_if(tables.requirements.begin(), tables.requirements.end(), isOurs);
    const auto wanted = std::count_if(expected.begin(), expected.end(), isOurs);
    return ours == wanted && std::all_of(expected.begin(), expected.end(), [&tables](const auto& rule) {
               const Json* record = RecordIndex_Find(tables.requirements, rule.first);
               return record && *record == Json{{"id", rule.first}, {"predicate", rule.second}};
           });
}

}  // namespace

void PlanSection_GarageRules(ReaderTables& tables) {
    const PlanBosses& bosses = tables.plan.bosses;
    PlanGoal& goal = tables.plan.goal;
    // Without bosses nothing is checked and the goal's garage rules stay as they were.
    if (!bosses.present) return;
    Expected garages;
    for (i32 garage = 0; garage < PlanBosses::Garages; ++garage) {
        const std::string id = "boss:" + std::to_string(garage);
        const Json* record = RecordIndex_Find(tables.requirements, id);
        ContentPlan_Require(record, NoRecord);
        ContentPlan_CheckRecordFields(*record, {"id", "predicate"});
        goal.garages[static_cast<std::size_t>(garage)] = readGarage(tables, garage, record->at("predicate"));
        // Keeps the predicate as written; the same garage conditions start both lists compared
        // below.
        garages.emplace_back(id, record->at("predicate"));
    }

    // Where Zyrox's races require the goal's bosses, some seeds also require the goal's Gems. Both forms are accepted.
    Json withoutGems = Json::array();
    // The Gems are the terms with the op "distinct"; the remaining terms keep their order, which
    // the comparison needs.
    for (const Json& term : tables.bossTerms)
        if (term.at("op") != "distinct") withoutGems.push_back(term);
    // Kept apart so that wrong ids and wrong conditions are refused with different sentences.
    bool isNamed = false, isRight = false;
    for (const Json* terms : std::initializer_list<const Json*>{&tables.bossTerms, &withoutGems}) {
        Expected expected = garages;
        if (bosses.zyroxGoal != PlanBosses::ZyroxOff)
            for (auto& rule : zyroxRules(goal, bosses, *terms)) expected.push_back(std::move(rule));
        // The ids are compared for each form, because dropping the Gems can leave no terms, and
        // the first race is then "free" instead of "zyrox:first".
        const bool areNamesRight = namesMatch(expected, tables.races.encounterRequirements);
        isNamed = isNamed || areNamesRight;
        if (isRight || !areNamesRight || !recordsMatch(tables, expected)) continue;
        isRight = true;
        // True only if the form with all terms matched and it really has a Gem term. Without one
        // both lists are equal, and the first form matches without asking for Gems.
        goal.zyroxAsksGems = terms == &tables.bossTerms && withoutGems != tables.bossTerms;
    }
    ContentPlan_Require(isNamed, "encounter requirement ids do not match the bosses record");
    ContentPlan_Require(isRight, "boss requirement records do not match the encounters");
}
