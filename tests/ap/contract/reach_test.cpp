// Tests which checks the program considers reachable, for example by comparing its answers with those of the seed maker's own solver.
#include "ap/contract/ap_logic.h"
#include "ap/contract/hit_character.h"
#include "ap/contract/markerless_finish.h"
#include "ap/contract/plan_model.h"
#include "ap/contract/plan_sweep.h"
#include "ap/contract/reviewed_tracks.h"
#include "ap/contract/turbo_pads.h"
#include "core/ids/item.h"
#include "core/ids/location.h"
#include "tests/ap/contract/seed_world.h"

#include <algorithm>
#include <cstdlib>
#include <gtest/gtest.h>
#include <random>

using namespace ids;

namespace {

using Held = std::map<i64, int>;
int countOf(const Held& held, i64 item) {
    const auto found = held.find(item);
    return found == held.end() ? 0 : found->second;
}

// The seed maker's own solver ignores items that improve stats, so these seeds have none.
seed::Switches smallSeed(u32 random) {
    seed::Switches s = seed::Random(random);
    s.stats = 0;
    s.tracks = std::min(s.tracks, 5);
    s.boxes = std::min(s.boxes, 3);
    s.shopSlots = std::min(s.shopSlots, 3);
    s.crateSanity = std::min(s.crateSanity, 2);
    s.itemsanity = s.itemsanity && random % 4 == 0;
    s.crystalPickups = false;
    return s;
}

// Places items at random; the seed may be impossible to win.
seed::Placement scatter(const seed::Made& made, std::mt19937& random) {
    std::vector<i64> items;
    // Adds one entry for each copy, so an item with a count of 3 is dealt three times. There must
    // be at least as many copies as checks without a fixed item, since back() on an empty vector
    // is undefined.
    for (const seed::Item& item : made.pool) items.insert(items.end(), std::size_t(item.count), item.id);
    std::ranges::shuffle(items, random);
    seed::Placement placement;
    for (const seed::Check& check : made.checks)
        if (check.fixedItem)
            placement[check.location] = check.fixedItem;
        else
            placement[check.location] = items.back(), items.pop_back();
    return placement;
}

struct Moment {  // one moment of a game: checked locations and held items
    std::set<i64> checked;
    Held held;
};
// Marks each location that can be reached from the start as checked with even odds, and adds its
// item to those held. The draws are independent, so a location can be checked while the one whose
// item opened it isn't.
Moment halfway(const seed::Made& made, const seed::Placement& placement, std::mt19937& random) {
    Moment moment{{}, made.start};
    for (const i64 location : seed::Explore(made, placement, made.start).locations)
        if (random() % 2) {
            moment.checked.insert(location);
            ++moment.held[placement.at(location)];
        }
    return moment;
}

// Reads from the slot data what unlocks each guest racer. The program's own reader of this data has separate tests, so this function doesn't use that reader.
HitCharacterOptions guestsOf(const seed::Made& made) {
    HitCharacterOptions guests;
    guests.present = made.slotData.contains("hit_character_encounters");
    if (!guests.present) return guests;
    for (const auto& [racer, trigger] : made.slotData["hit_character_encounters"]["unlock_triggers"].items()) {
        // The racer equal to FirstGuest goes to index 0. A lower number would turn into a huge
        // index, so the slot data must name guests only.
        HitCharacterOptions::Unlock& unlock = guests.unlocks[std::size_t(std::stoi(racer) - HitCharacterOptions::FirstGuest)];
        unlock.wins = trigger["any_of"].get<std::vector<i64>>();
        unlock.fallbackKeys = trigger.value("fallback_keys", 0);
    }
    return guests;
}

void expectSameReach(const seed::Made& made, const ContentPlanModel& model, const seed::Placement& placement, const Moment& moment) {
    // The items of checked locations are already in moment.held. Those locations are taken out
    // here so that the solver doesn't collect their items a second time; the sweep gets the full
    // placement and learns the same through alreadyChecked.
    seed::Placement left = placement;
    for (const i64 location : moment.checked) left.erase(location);
    const seed::Reach solved = seed::Explore(made, left, moment.held);

    std::set<i64> unreachable;
    const SweepOps ops = {.heldCount = [&](i64 item) { return countOf(moment.held, item); },
                          .declared = [&](i64 location) { return std::optional(placement.at(location)); },
                          .alreadyChecked = [&](i64 location) { return moment.checked.contains(location); },
                          .reportUnreachable = [&](i64 location) { unreachable.insert(location); }};
    SweepOutcome outcome;
    SweepModel(model, ops, outcome);
    EXPECT_EQ(outcome.goalReachable, solved.goal);
    EXPECT_EQ(std::size_t(outcome.declared), made.checks.size());
    EXPECT_EQ(std::size_t(outcome.reachable), solved.locations.size());
    EXPECT_EQ(outcome.keys, countOf(solved.held, Items::id(Items::Key)));
    // Each check has to be in exactly one of the two sets, hence NE. A failed ASSERT leaves only
    // this function; the loop over the seeds then stops through HasFatalFailure.
    for (const seed::Check& check : made.checks) ASSERT_NE(unreachable.contains(check.location), solved.locations.contains(check.location)) << check.name;
}

void expectSameLogic(const seed::Made& made, const WinLogic& logic, const Held& held) {
    const seed::Reach solved = seed::Explore(made, {}, held);  // no location gives an item: only `held` counts

    int bosses = 0;
    // The logic takes the number of boss wins as an input, so the solver supplies it: how many of
    // the four boss locations it reaches with the held items alone.
    for (int garage = 0; garage < 4; ++garage) bosses += solved.locations.contains(Loc::boss(garage));
    const seed::json& plan = made.slotData.at("content_plan");
    const int racer = plan.contains("racers") ? int(plan["racers"]["starting_character"]) : 0;
    const LogicSource source = {.logic = logic,
                                .held = [&](i64 item) { return countOf(held, item); },
                                .bossWins = [&] { return bosses; },
                                .startItemsCounted = true,
                                .selectedRacer = num(toSlot(CharacterId(racer))),
                                .racersAreItems = plan.contains("racers"),
                                .boosts = LogicSource::Boosts(plan.contains("capability") ? int(plan["capability"]["boost_mode"]) : 0)};
    LogicAnswers answers;
    ApLogic_AnswerAll(source, answers);
    for (const seed::Check& check : made.checks) {
        if (check.races.empty()) continue;  // skips shop slots: they also need a race that banks Quenna, which the logic block doesn't mention
        // lower_bound needs logic.checks sorted by location. It finds the first row that isn't
        // below the location, which is the check's own row only as long as each check with races
        // has one.
        const auto row = std::ranges::lower_bound(logic.checks, check.location, {}, [](const LogicCheck& one) { return i64(one.location); });
        // A check is open if its region's rule and its own rule both hold. The answer that
        // ApLogic_AnswerAll stored at the same index must match, so both ways of asking are tested
        // against the solver.
        const bool reachable = ApLogic_EvalNode(source, logic.regionRules[std::size_t(row->region)]) && ApLogic_EvalNode(source, row->rule);
        ASSERT_EQ(reachable, solved.locations.contains(check.location)) << check.name;
        ASSERT_EQ(bool(answers.reachable[std::size_t(row - logic.checks.begin())]), reachable) << check.name;
    }
}

}  // namespace

// The environment variable VEK_REACH_SEEDS sets how many seeds are tested.
TEST(SeedReach, AgreesWithTheMakersOfTheSeeds) {
    const char* wanted = std::getenv("VEK_REACH_SEEDS");
    // Text that isn't a number gives 0 seeds. Then no moment is tested and the first expectation
    // at the end fails, as 0 isn't greater than 0.
    const u32 seeds = wanted ? u32(std::atoi(wanted)) : 200;
    int wins = 0, moments = 0;
    for (u32 number = 1; number <= seeds && !HasFatalFailure(); ++number) {
        SCOPED_TRACE(number);
        // The number picks the switches and also starts the generator, so a seed that fails can be
        // found again by its number. scatter draws before halfway; swapping them would change both
        // results.
        std::mt19937 random(number);
        const seed::Made made = seed::Make(smallSeed(number));
        const seed::Placement placement = scatter(made, random);
        const HitCharacterOptions guests = guestsOf(made);
        const ContentPlanModel model = CompileContentPlan(made.slotData.at("content_plan"), guests.present ? &guests : nullptr);
        WinLogic logic;
        logic.version = 2;
        LogicParseContext context{logic};
        ASSERT_TRUE(ParseLogicBlock(context, made.slotData.at("win_logic"))) << context.error;
        for (const Moment& moment : {Moment{{}, made.start}, halfway(made, placement, random)}) {
            expectSameReach(made, model, placement, moment);
            expectSameLogic(made, logic, moment.held);
            wins += seed::Explore(made, placement, moment.held).goal;
            ++moments;
        }
    }
    // 200 seeds give 400 moments, so wins must lie between 21 and 379. A single seed can't pass:
    // its 2 moments would need more than 0 and fewer than 1 wins.
    EXPECT_GT(wins, moments / 20);  // the test needs both: moments in which the goal can be reached, and moments in which it can't
    EXPECT_LT(wins, moments * 19 / 20);
}

TEST(SeedReach, BoostsOpenWhatTheSeedMarks) {
    seed::Switches s = seed::Random(7);
    s.tracks = 8;
    s.modes = seed::EveryMode;
    s.boxes = 15;
    s.boost = 1;
    s.blueFire = true;
    const seed::Made made = seed::Make(s);
    const ContentPlanModel model = CompileContentPlan(made.slotData.at("content_plan"));
    const i64 boost = Items::id(Items::SharedCapability0);
    int boosts = 0, reported = 0;
    // Everything but the boost is held a hundred times, so boosts are what runs short. The lambda
    // reads `boosts` by reference, which is why the same ops give another result once it is raised
    // to 3.
    const SweepOps ops = {.heldCount = [&](i64 item) { return item == boost ? boosts : 100; },
                          .declared = [](i64) { return std::optional<i64>(0); },
                          .alreadyChecked = [](i64) { return false; },
                          .reportUnreachable = [&](i64) { ++reported; }};
    SweepOutcome without, with;
    SweepModel(model, ops, without);
    EXPECT_GT(reported, 16);
    EXPECT_EQ(without.reachable + reported, without.declared);
    ASSERT_EQ(without.unreachableCount, 16);  // only the first sixteen are listed, in the plan's order
    const auto placeOf = [&](i64 location) { return std::ranges::find(model.places, location, &ModelPlace::location); };
    for (int i = 1; i < 16; ++i) EXPECT_LT(placeOf(without.unreachable[std::size_t(i - 1)]), placeOf(without.unreachable[std::size_t(i)]));
    boosts = 3;
    SweepModel(model, ops, with);
    EXPECT_EQ(with.reachable, with.declared);
    EXPECT_TRUE(with.goalReachable);
}

TEST(SeedReach, TheReviewOfATrackDecidesWhichBoostsAFinishNeeds) {
    const auto track = [](const char* id, const char* package) { return Json{{"id", id}, {"origin", "custom"}, {"package_id", package}}; };
    const auto package = [](const char* id, bool pads) {
        return Json{{"id", id}, {"content_id", id}, {"revision", "2"}, {"files", {{{"sha256", "level"}}}}, {"capabilities", {{"super_turbo_pads", pads}}}};
    };
    const Json plan = {{"tracks", {track("flat", "none"), track("floor", "none"), track("jumps", "pads"), track("free", "pads")}},
                       {"packages", {package("none", false), package("pads", true)}},
                       {"capability", {{"boost_mode", 1}, {"finish_free", {"free"}}, {"finish_floors", {"floor"}}}}};
    const RecordIndex tracks = ContentPlan_IndexRecordsById(plan["tracks"], 4), packages = ContentPlan_IndexRecordsById(plan["packages"], 2);
    const TurboPads pads(tracks, packages, plan);
    std::vector<i32> boosts;
    for (const Json& one : plan["tracks"]) boosts.push_back(pads.Track_SuperTurboPadClass(one));
    // flat has a package without pads and gets 0; floor has the same package, but its place in
    // finish_floors gives 2. jumps gets 2 from the pads of its package, and free shares that
    // package, but finish_free brings it to 0.
    EXPECT_EQ(boosts, (std::vector<i32>{0, 2, 2, 0}));

    // The program's own knowledge of a level takes precedence over measured values: first a row for this very level, then one for any level of its track.
    const ReviewedTracks none = g_reviewedTracks;
    const std::array rows{TurboPadRow{"none", "", "", 0, 1}, TurboPadRow{"none", "2", "level", 1, 3}, TurboPadRow{"none", "2", "level", 2, 4},
                          TurboPadRow{"pads", "1", "level", 1, 4}, TurboPadRow{"pads", "", "", 0, 1}};
    g_reviewedTracks.turboPads = rows;
    // flat was 0 and becomes 2 through a row with its own revision 2 and file, ahead of the
    // general row. jumps drops from 2 to 0 through its general row, as the exact row for its
    // package is for revision 1 and the package has 2.
    EXPECT_EQ(pads.Track_SuperTurboPadClass(plan["tracks"][0]), 2);
    EXPECT_EQ(pads.Track_SuperTurboPadClass(plan["tracks"][2]), 0);
    g_reviewedTracks = none;
}

TEST(SeedReach, AnItemNamedTwiceIsOneSort) {
    std::vector<PredicateNode> nodes;
    // Two copies of item 7 are held and 7 is listed twice, yet that is one sort against the 2
    // asked for. Counting copies or list entries would reach 2.
    const i32 rule = CompileGoalPredicate(nodes, {{"op", "distinct"}, {"items", {7, 7}}, {"count", 2}});
    PredicateWorld world;
    world.held = [](i64) { return 2; };
    EXPECT_FALSE(EvaluatePredicate(nodes, rule, world));
}

TEST(SeedReach, ExportedRulesMustAgreeForPlainFinishesOnly) {
    seed::Switches s = seed::Random(7);
    s.tracks = 18;
    s.modes = seed::EveryMode;
    s.boost = 1;
    const Json plan = seed::Make(s).slotData.at("content_plan");
    // Builds a logic block with just this check, in an open region and with `boosts` in its rule,
    // and returns what CheckMarkerlessFinish says of it. The location becomes text because keys of
    // a JSON object are strings.
    const auto agrees = [&](const Json& check, int boosts) {
        WinLogic logic;
        logic.version = 2;
        LogicParseContext context{logic};
        const Json row = {{"kind", "trophy"}, {"region", 0}, {"rule", {"cap", boosts, -1}}};
        const Json checks = {{std::to_string(check["location"].get<i64>()), row}};
        EXPECT_TRUE(ParseLogicBlock(context, {{"families", Json::array()}, {"regions", {true}}, {"checks", checks}, {"start", Json::object()}}));
        return CheckMarkerlessFinish(plan, logic);
    };
    int finishes = 0, marked = 0;
    for (const Json& check : plan["checks"]) {
        if (check["owner"] == "retail:10" && check["kind"] == "trophy") {
            ++finishes;
            EXPECT_TRUE(agrees(check, 2));
            EXPECT_FALSE(agrees(check, 1));
        } else if (check.contains("boost") && !marked++) {
            // Only the first marked check gets here, as marked++ yields zero just once, though it
            // goes on counting the others.
            EXPECT_TRUE(agrees(check, 3));
        }
    }
    // Without this, a plan that lacks the finish would skip both of its expectations in the loop
    // and still pass.
    EXPECT_EQ(finishes, 1);
    EXPECT_GT(marked, 0);
}
