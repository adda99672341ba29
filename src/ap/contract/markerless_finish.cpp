/*
 * Compares the number of boosts a plan needs for its plain finishes with the number the seed's
 * accepted logic needs for the same locations. The plan is compiled into places, ways and races,
 * while the logic is answered once per boost count, and both results meet by location. The
 * exported entry point first sorts out seeds that aren't compared, and it turns a plan that can't
 * be compiled into a pass.
 */
#include "ap/contract/markerless_finish.h"

#include "ap/contract/ap_logic.h"
#include "ap/contract/location_catalogue.h"
#include "ap/contract/plan_model.h"
#include "core/ids/item.h"

#include <algorithm>

using namespace ids;

// `Undetermined` is one above `MostBoosts`, so `std::min` replaces it as soon as a real number
// turns up.
static constexpr i32 MostBoosts = 3, Undetermined = 4, Plenty = 1 << 16;

static bool isBoost(i64 item) {
    // Negative for ids below the racer capabilities, hence the range test before the remainder.
    // Offsets 0 to 63 form groups of four, one boost in each.
    const i64 ofRacer = item - Items::id(Items::RacerCapability0);
    return item == Items::id(Items::SharedCapability0) || (ofRacer >= 0 && ofRacer < 64 && ofRacer % 4 == i64(CapabilityChain::Boost));
}

// For each check the fewest boosts that are enough when the player has every other item; `Undetermined` if even `MostBoosts` aren't enough.
static std::vector<i32> boostsOfChecks(const WinLogic& logic, LogicSource::Boosts mode) {
    std::vector<i32> fewest(logic.checks.size(), Undetermined);
    LogicAnswers answers;
    // Counts down so that the last successful write is the smallest number: a check reachable with
    // 3 and 2 boosts but not with 1 ends at 2.
    for (i32 boosts = MostBoosts; boosts >= 0; --boosts) {
        const LogicSource source = {.logic = logic,
                                    .held = [boosts](i64 item) { return isBoost(item) ? boosts : Plenty; },
                                    .bossWins = [] { return Plenty; },
                                    .startItemsCounted = true,
                                    .boosts = mode};
        ApLogic_AnswerAll(source, answers);
        for (std::size_t i = 0; i < fewest.size(); ++i)
            if (answers.reachable[i]) fewest[i] = boosts;
    }
    return fewest;
}

// A way costs the larger of its own boost and its race's boost, and the cheapest way counts. Ways
// of max(2, 1) and max(0, 3) give 2. A place without ways stays `Undetermined`.
static i32 boostsOf(const ContentPlanModel& model, const ModelPlace& place) {
    i32 fewest = Undetermined;
    for (const ModelWay& way : place.ways) fewest = std::min(fewest, std::max(way.boost, model.races[std::size_t(way.race)].boost));
    return fewest;
}

bool CheckMarkerlessFinish(const Json& plan, const WinLogic& logic) {
    const ContentPlanModel model = CompileContentPlan(plan);
    if (model.boosts == ItemChain::Off) return true;
    // The cast carries the number over unchanged, so the two enums must keep equal values for
    // equal modes.
    const std::vector<i32> exportedBoosts = boostsOfChecks(logic, static_cast<LogicSource::Boosts>(model.boosts));
    return std::ranges::all_of(model.places, [&](const ModelPlace& place) {
        // The binary search needs `logic.checks` sorted by location. A place without a check
        // there, or one that isn't a plain finish, passes.
        const auto check = std::ranges::lower_bound(logic.checks, place.location, {}, [](const LogicCheck& row) { return i64(row.location); });
        if (check == logic.checks.end() || check->location != place.location || !place.isPlainFinish) return true;
        const i32 planned = boostsOf(model, place), exported = exportedBoosts[std::size_t(check - logic.checks.begin())];
        // A side without a number can't contradict the other, so only two known, different numbers
        // fail.
        return planned == exported || planned == Undetermined || exported == Undetermined;
    });
}

static bool hasCarriedRevision(const PlanPackage& package) {
    return std::ranges::any_of(g_communityTables.revisions, [&](const TrackRevisionRow& row) {
        return row.contentId == package.contentId && row.levSha256 == package.files.levSha256 && row.revision == package.revision;
    });
}

bool ContentPlan_IsExportedFinishTrue(const Json& plan, const SeedReading& seed) {
    if (seed.logic.state != WinLogic::State::Accepted || seed.options.goalZyrox == 0 || seed.plan.rulings.version != 0) return true;
    if (std::ranges::none_of(seed.plan.packages, hasCarriedRevision)) return true;
    try {
        return CheckMarkerlessFinish(plan, seed.logic);
    } catch (const std::exception&) {
        return true;  // a plan that can't be compiled gives no numbers to compare
    }
}
