/*
 * Builds and caches the tracker's list of pads and garages from the bound content plan, with their
 * checks, races, state and missing requirements. ApTracker_Places is the way in: it lets follow
 * rebuild the list once the text generation has moved on, and the functions that choose a next
 * place or count what is left call it first. A rebuild counts the ways to reach a location,
 * describes pads and then garages, sorts them by hub and sums up the unchecked locations. The
 * results live in s_tracker, so references into the list hold only until the next rebuild.
 */
#include "ap/runtime/tracker.h"

#include "ap/contract/admission.h"
#include "ap/contract/check_names.h"
#include "ap/contract/content_plan.h"
#include "ap/contract/entry_progress.h"
#include "ap/contract/plan_lookups.h"
#include "ap/contract/seed.h"
#include "ap/runtime/features.h"
#include "ap/runtime/hub_names.h"
#include "ap/runtime/item_names.h"
#include "ap/runtime/letters.h"
#include "ap/runtime/race_entry.h"
#include "ap/runtime/received_items.h"
#include "ap/runtime/requirement_text.h"
#include "ap/runtime/seed_garages.h"
#include "ap/session/ap_session.h"
#include "core/ids/item.h"
#include "core/ids/level.h"
#include "core/ids/location.h"
#include "core/ids/pad_number.h"
#include "game/engine/text/game_text.h"

#include <algorithm>
#include <map>
#include <set>
#include <tuple>

using namespace ids;

// The cast turns a negative activity into a huge index, so -1 gives "?" just as 6 does.
const char* ApTracker_ActivityName(i32 activity) {
    static constexpr const char* Names[] = {"TROPHY RACE", "VEK CHALLENGE", "RELIC RACE", "CUP", "CRYSTAL CHALLENGE", "BOSS RACE"};
    return u32(activity) < std::size(Names) ? Names[activity] : "?";
}

namespace {
// renew fills `ways`, `places` and `left`; follow then records the generation and seed they belong
// to and sets the wait.
struct {
    std::vector<TrackerPlace> places;
    std::map<i64, i32> ways;                          // by location: number of pads and garages where the check can be earned
    std::array<HubCounts, std::size(Hubs) + 1> left;  // unchecked locations at the pads and garages of each hub, then of all hubs together
    u64 generation = ~u64(0), seed = 0;
    i32 framesToWait = 0;  // frames until new items and checks may renew `places`
} s_tracker;

// The result serves as an index into Hubs, so the hub levels must be consecutive numbers in the
// order of that table.
i32 hubOf(i32 level) { return level - Hubs[0].level; }

// ---- a place's checks and state

CheckFamily familyOf(const std::string& kind) {
    // A kind without a row counts as Race, so a new kind of box or crate needs a row here to be
    // counted apart from the races.
    static constexpr struct {
        const char* kind;
        CheckFamily family;
    } Kinds[] = {{"box", CheckFamily::Box},
                 {"letter", CheckFamily::Letter},
                 {"weapon_crate", CheckFamily::WeaponCrate},
                 {"quenna_crate", CheckFamily::QuennaCrate},
                 {"quenna_fruit", CheckFamily::QuennaFruit},
                 {"itemsanity", CheckFamily::Weapon},
                 {"hit", CheckFamily::Hit},
                 {"hit_character", CheckFamily::Hit}};
    const auto* const row = std::ranges::find(Kinds, kind, [](const auto& r) { return std::string_view(r.kind); });
    return row == std::end(Kinds) ? CheckFamily::Race : row->family;
}

// Removes the place's own name: "Zyrox Outpost: Item Box 3" becomes "Item Box 3".
std::string shortName(const CheckLabel& label, const std::string& place) {
    const std::string prefix = place + ": ";
    const std::string name = Text_Foreign(label.name);
    return name.starts_with(prefix) ? name.substr(prefix.size()) : name;
}

// Pad numbers from Garage0 up are garages and get the boss list, unless the plan has a cup under
// that number. A cup gets the checks of the whole cup first and then those of its legs, with names
// such as "LEG 2: ...".
ApCheckList namesOf(i32 pad) {
    const PlanPad* const record = ContentPlan_GetTrackRecord(pad);
    if (pad >= PadNumber::Garage0 && !(record && record->isCup)) return ApCheck_BuildBossCheckList(pad - PadNumber::Garage0);
    if (!record) return {};
    constexpr i32 NoLeg = -1;
    ApCheckList names = ApCheck_BuildPadCheckList(*record, NoLeg);
    for (i32 leg = 0; record->isCup && leg < PlanPad::CupLegs; ++leg)
        for (const NamedLocation& check : ApCheck_BuildPadCheckList(*record, leg))
            NamedLocationList_Add(names, check.location, "LEG " + std::to_string(leg + 1) + ": " + check.name);
    return names;
}

// Bit n stands for leg n, counted from 0: a location found in the first and third leg gives 1 | 4
// = 5. The binary search needs the legs' location lists in ascending order. A pad without an entry
// in legChecks gives 0.
u32 legsOf(i32 pad, i64 location) {
    const auto& cups = ContentPlan_Get().legChecks;
    const auto cup = cups.find(pad);
    u32 legs = 0;
    for (std::size_t leg = 0; cup != cups.end() && leg < cup->second.size(); ++leg) legs |= u32(std::ranges::binary_search(cup->second[leg], location)) << leg;
    return legs;
}

// Reads s_tracker.ways, which must be complete by now, or shared checks would pass for unshared
// ones. The place needs its pad number and name beforehand, because the name is cut from the
// labels of checks that the name list lacks.
void addChecks(TrackerPlace& place) {
    const ApCheckList names = namesOf(place.entry.pad);
    const auto placeInList = [&names](const TrackerCheck& check) { return std::ranges::find(names, check.location, &NamedLocation::location); };
    for (const i64 location : ContentPlan_GetLocationList(place.entry.pad)) {
        const CheckState state = ApCheck_State(location);
        if (state == CheckState::Absent) continue;
        const CheckLabel& label = ContentPlan_CheckLabel(location);
        const CheckFamily family = familyOf(label.kind);
        const auto known = std::ranges::find(names, location, &NamedLocation::location);
        const std::string name = known == names.end() ? shortName(label, place.name) : known->name;
        place.checks.push_back({location, name, family, state, s_tracker.ways[location] > 1, legsOf(place.entry.pad, location)});
        place.counts.add(state);
        place.families[std::size_t(family)].add(state);
    }
    // The order of the two sorts matters. Both are stable, so sorting by family last keeps the
    // list order within a family. A check that is not in `names` yields the end iterator and so
    // lands behind the listed ones.
    std::ranges::stable_sort(place.checks, {}, placeInList);            // checks in `names` come first, in the order of that list
    std::ranges::stable_sort(place.checks, {}, &TrackerCheck::family);  // races come before boxes and similar checks
}

// Needs the counts and activities filled in, since a place without activities is Locked whatever
// its checks say. With 2 checks in logic and 1 unknown, 2 < 3 gives SomeInLogic; with none in
// logic, a single unknown check outweighs those out of logic.
TrackerState stateOf(const TrackerPlace& place) {
    const CheckCounts& counts = place.counts;
    if (!place.isOpen()) return TrackerState::Locked;
    if (!counts.left()) return TrackerState::Done;
    if (counts.inLogic) return counts.inLogic < counts.left() ? TrackerState::SomeInLogic : TrackerState::InLogic;
    return counts.unknown ? TrackerState::Unknown : TrackerState::OutOfLogic;
}

// ---- races and pads

bool isInLogic(i64 location) { return ApCheck_State(location) == CheckState::InLogic; }

// Ignores logic: the location need only be open in the session and wait for no letters.
bool isToBeHad(i64 location) { return ApSession_IsLocationOpen(location) && ApLetter_StillToCome(location).empty(); }

// Boxes and similar objects, and checks that many races can give, don't count.
bool givesSomething(const PlanPad& pad, i32 mode, bool (*isOpen)(i64 location)) {
    // The test is passed in, so that the same choice of checks serves both isInLogic and
    // isToBeHad. Weapon and hit checks are left out too, as they have families of their own.
    const auto isWorthIt = [isOpen](i64 location) {
        const CheckFamily family = familyOf(ContentPlan_CheckLabel(location).kind);
        return (family == CheckFamily::Race || family == CheckFamily::Letter) && location != Loc::QuennaGlobal && isOpen(location);
    };
    return std::ranges::any_of(ContentPlan_GetRaceChecks(pad.physical, mode), isWorthIt);
}

// The tests run from the best ActivityUse down to the worst, so the first that succeeds is the
// answer. Changing their order would let a race with checks in logic show up as a lesser one.
ActivityUse useOf(const PlanPad& pad, i32 mode) {
    if (givesSomething(pad, mode, isInLogic)) return ActivityUse::InLogic;
    if (givesSomething(pad, mode, isToBeHad)) return ActivityUse::OutOfLogic;
    if (ApEntry_GivesNow(pad, mode)) return ActivityUse::BesideRoad;
    return ApEntry_RaceGives(pad, mode) ? ActivityUse::ForLetters : ActivityUse::None;
}

// Takes what is left from the place's counts, so addChecks must have run before.
ActivityUse useOf(const TrackerPlace& place) {  // for places with a single race or cup
    if (ApTracker_CountInLogic(place.entry.pad)) return ActivityUse::InLogic;
    return place.counts.left() ? ActivityUse::OutOfLogic : ActivityUse::None;
}

// Returning early leaves the place without activities, which makes it Locked. A pad without modes
// gets a single activity with mode -1, rated by the place as a whole. For the others the mode
// number doubles as the activity number.
void addRaces(TrackerPlace& place, const PlanPad& pad) {
    const ProgressSource& progress = ApEntry_Progress();
    if (!RaceEntry_HasTracks(pad) || !ApEntry_IsOpen(pad.physical)) return;
    if (!pad.modeCount) {
        const i32 activity = pad.isCup ? Activity::Cup : Activity::CrystalChallenge;
        place.activities.push_back({activity, -1, useOf(place)});
    }
    for (i32 i = 0; i < pad.modeCount; ++i)
        if (const i32 mode = pad.modes[std::size_t(i)]; ApEntry_IsModeAccessible(pad, mode, progress))
            place.activities.push_back({mode, mode, useOf(pad, mode), mode == TrackMode::Token ? ApLetter_StillToCome(pad.vekLocation) : ""});
}

TrackerPlace describePad(const PlanPad& pad) {
    TrackerPlace place = {.hub = hubOf(pad.hub),
                          .entry = {hubOf(pad.hub), pad.physical, ContentPlan_MapPad(pad.physical)},
                          .name = pad.hasEntry ? ApHub_DestinationName(pad) : "NO ENTRY",
                          .subject = {},
                          .wants = {},
                          .stage = ApTracker_StageText(pad),
                          .racerLock = pad.racerLock,
                          .hasRacer = ApEntry_HasRacer(pad)};
    // Such a pad stays in the list, but without checks or races, and its state keeps the default
    // Closed.
    if (!pad.hasEntry) {
        place.wants = pad.crystalTarget ? "ARENA CLOSED" : "SPARE PAD, STAYS CLOSED";
        return place;
    }
    // Keep this order: addRaces rates cups and arenas by the counts from addChecks, and stateOf
    // needs both the counts and the activities.
    addChecks(place);
    addRaces(place, pad);
    place.state = stateOf(place);
    // Asking about modes[0] outside the loop also covers pads without modes, for which the loop
    // never runs. Otherwise the first mode that lacks something decides the text, so an open pad
    // can still show a requirement for another of its modes.
    PadPrompt missing = ApTracker_WhatIsMissing(pad, pad.modes[0]);
    for (i32 i = 0; i < pad.modeCount && missing == PadPrompt::None; ++i) missing = ApTracker_WhatIsMissing(pad, pad.modes[std::size_t(i)]);
    if (missing != PadPrompt::None) place.wants = ApTracker_FormatRequirement(pad, missing);
    return place;
}

// ---- garages, and the tracker as a whole

i32 hubOfGarage(i32 garage) { return i32(std::ranges::find(Hubs, garage, &HubInfo::bossIndex) - Hubs.begin()); }

// Puts the keys held before the number needed for travel to the hub; the set passed on has just
// the bit of the key item.
std::string keysOfHub(i32 hub) {
    return std::to_string(ApItems_CountKeys()) + " OF " + Requirement_NameSet(1u << Items::Key, Hubs[std::size_t(hub)].keysForTravel, false);
}

// Works like describePad, but a garage has one activity at most, the boss race, and `wants` is
// filled only while that race is closed.
TrackerPlace describeGarage(i32 garage) {
    const i32 hub = hubOfGarage(garage);
    const std::string cup = ApText_BossCupName(garage), rival = ApText_RivalName(garage);
    TrackerPlace place = {.hub = hub,
                          .entry = {hub, PadNumber::Garage0 + garage, ApCup_RaceTrackForLeg(garage)},
                          .name = garage == i32(BossId::Zyrox) ? "ZYROX"
                                  : cup.empty()                ? ApText_ChallengeName(garage)
                                                               : cup,
                          .subject = rival,
                          .wants = {},
                          .stage = ApCup_DescribeLeg(garage)};
    addChecks(place);
    // A boss can still be wanted when no check is left at the garage. The race then counts as in
    // logic, where useOf would return None.
    const bool isWanted = !place.counts.left() && ApBoss_IsWanted(garage);
    if (ApTracker_FillEntryLocations(place.entry))
        place.activities.push_back({Activity::BossRace, -1, isWanted ? ActivityUse::InLogic : useOf(place)});
    else
        place.wants = ApCup_IsLegUnlocked(garage) ? keysOfHub(hub) : ApBoss_RequirementText(garage, Wording::Count);
    // Without this exception a wanted garage with no checks left would be Done, and the player
    // would take it for finished.
    place.state = isWanted && place.isOpen() ? TrackerState::InLogic : stateOf(place);
    return place;
}

// A `hub` equal to the size of Hubs means all hubs. Counters is indexed by CheckFamily and must
// follow the order of that enum; its last two entries add weapons and hits to the races.
HubCounts countLeft(i32 hub) {
    static constexpr i32 HubCounts::*Counters[CheckFamilies] = {&HubCounts::race,        &HubCounts::box,   &HubCounts::letter, &HubCounts::weaponCrate,
                                                                &HubCounts::quennaCrate, &HubCounts::fruit, &HubCounts::race,   &HubCounts::race};
    HubCounts left;
    std::set<i64> counted;
    for (const TrackerPlace& place : s_tracker.places) {
        if (hub < i32(std::size(Hubs)) && place.hub != hub) continue;
        for (const TrackerCheck& check : place.checks) {
            // A shared check counts once per call, at the first place that has it. If a pad in
            // each of two hubs offers the same check, both hubs count 1 and the total is also 1,
            // so the total can be smaller than the sum of the hubs.
            if (check.state == CheckState::Done || (check.isShared && !counted.insert(check.location).second)) continue;
            ++(left.*Counters[std::size_t(check.family)]);
            // Counted on top of the family's counter, so `shared` must not be added to the others
            // for a sum.
            left.shared += check.isShared;
        }
    }
    return left;
}

// The ways must be counted before any place is described, because addChecks reads them to mark
// shared checks. The counts per hub come last, as they go through the finished places.
void renew() {
    const ContentPlan& plan = ContentPlan_Get();
    s_tracker.places.clear();
    s_tracker.ways.clear();
    for (const auto& [pad, checks] : plan.padChecks)
        for (const i64 location : checks) ++s_tracker.ways[location];
    for (const PlanPad& pad : plan.pads) s_tracker.places.push_back(describePad(pad));
    for (i32 garage = 0; garage < GarageCount; ++garage)
        if (plan.encounters[std::size_t(garage)].present) s_tracker.places.push_back(describeGarage(garage));
    // Being stable, the sort keeps pads before garages within a hub, and both in the order in
    // which they were added.
    std::ranges::stable_sort(s_tracker.places, {}, &TrackerPlace::hub);
    for (std::size_t hub = 0; hub < s_tracker.left.size(); ++hub) s_tracker.left[hub] = countLeft(i32(hub));
}

// Renewing takes time in a large seed, so the next renewal waits some frames.
void follow() {
    constexpr std::size_t ChecksOfFrame = 1000;
    const u64 now = ApEntry_TextGeneration(), seed = ContentPlan_GetBindingGeneration();
    // The same generation means that nothing has to be done. A new one waits for the countdown,
    // and until then callers get the old list; a change of seed skips the wait, since the old
    // places belong to another plan.
    if (s_tracker.generation == now || (s_tracker.seed == seed && s_tracker.framesToWait > 0)) return;
    renew();
    s_tracker.generation = now;
    s_tracker.seed = seed;
    std::size_t checks = 0;
    for (const TrackerPlace& place : s_tracker.places) checks += place.checks.size();
    // The division rounds down: 2500 checks make the next renewal wait 2 frames, and fewer than
    // 1000 cause no wait.
    s_tracker.framesToWait = i32(checks / ChecksOfFrame);
}
}  // namespace

// Subtracts 1 while the count is positive and 0 afterwards, so it stops at zero.
extern const ApFeature ApTracker{.frame = [](GameState&) { s_tracker.framesToWait -= s_tracker.framesToWait > 0; }};

// Absent also ends up at the `unknown` counter in this choice, so the test before the increment is
// what keeps it out of the totals.
void CheckCounts::add(CheckState state) {
    i32 CheckCounts::*const counter = state == CheckState::Done         ? &CheckCounts::done
                                      : state == CheckState::InLogic    ? &CheckCounts::inLogic
                                      : state == CheckState::OutOfLogic ? &CheckCounts::outOfLogic
                                                                        : &CheckCounts::unknown;
    if (state != CheckState::Absent) ++(this->*counter);
}

// The list is renewed in place. Don't keep a reference to one of its elements across a later call,
// which may clear the vector.
const std::vector<TrackerPlace>& ApTracker_Places() {
    static const std::vector<TrackerPlace> none;
    if (!ContentPlan_IsBound()) return none;
    follow();
    return s_tracker.places;
}

// Searches the cups among the pads first and then the boss cups, and names only the first leg that
// fits, even if more cups share the check.
std::string ApTracker_SharedVia(const TrackerPlace& place, i64 location) {
    constexpr std::size_t LongestTitle = 44;
    const ContentPlan& plan = ContentPlan_Get();
    const bool isAll = location == AllSharedChecks;
    const auto leadsThere = [&](const PlanPad& cup, const PlanCupLeg& leg) {
        const auto checks = plan.padChecks.find(cup.physical);
        // A leg leads here if its standalone pad is this very place; the cup's own list must then
        // hold the shared check. That list has to be sorted for the binary search below.
        if (leg.standalonePad != place.entry.pad || checks == plan.padChecks.end()) return false;
        return std::ranges::any_of(place.checks, [&](const TrackerCheck& check) {
            return check.isShared && (isAll || check.location == location) && std::ranges::binary_search(checks->second, check.location);
        });
    };
    const auto find = [&](const PlanPad& cup) -> std::string {
        for (std::size_t leg = 0; cup.isCup && leg < cup.legs.size(); ++leg) {
            if (!leadsThere(cup, cup.legs[leg])) continue;
            // A check's state is looked up by location alone, so a place that is closed to the
            // player can still list checks as in logic because of another route.
            if (isAll && (place.state == TrackerState::Locked || place.state == TrackerState::OutOfLogic)) return "SHARED CHECK STATES INCLUDE ANY ROUTE";
            // A title of 50 characters becomes its first 44 and "...". `whole` must be declared
            // first, as `title` is made from it.
            const std::string whole = Text_Foreign(cup.displayName), title = whole.substr(0, LongestTitle) + (whole.size() > LongestTitle ? "..." : "");
            return (isAll ? "SOME SHARED CHECKS VIA " : "VIA ") + title + ", LEG " + std::to_string(leg + 1);
        }
        return {};
    };
    for (const PlanPad& cup : plan.pads)
        if (std::string text = find(cup); !text.empty()) return text;
    for (const PlanPad& cup : plan.bossCups)
        if (std::string text = find(cup); !text.empty()) return text;
    return {};
}

// With equal uses the first activity wins. An empty list would make this dereference the end
// iterator.
const TrackerActivity& ApTracker_BestActivity(const TrackerPlace& place) { return *std::ranges::max_element(place.activities, {}, &TrackerActivity::use); }

i32 ApTracker_NextPlace(i32 hub, bool isElsewhereToo) {
    using Worth = std::tuple<ActivityUse, bool, bool>;
    const std::vector<TrackerPlace>& places = ApTracker_Places();
    i32 best = -1;
    // The start value is the best that a place with nothing to offer can reach. As the comparison
    // below is strict, such places are never chosen and the result stays -1.
    Worth most = {ActivityUse::None, true, true};
    for (std::size_t i = 0; i < places.size(); ++i) {
        const TrackerPlace& place = places[i];
        // The given hub counts as reached without a look at the keys; other hubs need enough keys
        // for travel.
        const bool isNear = place.hub == hub, isReached = isNear || (isElsewhereToo && ApItems_CountKeys() >= Hubs[std::size_t(place.hub)].keysForTravel);
        if (place.activities.empty() || !isReached) continue;
        // Tuples compare from left to right: a distant garage in logic beats a near pad in logic,
        // but a near pad in logic beats a garage out of logic. In a full tie the earlier place
        // stays.
        const Worth worth = {ApTracker_BestActivity(place).use, place.isGarage(), isNear};  // in a tie garages come first: a boss may count for the goal
        if (worth > most) best = i32(i), most = worth;
    }
    return best;
}

// The call to ApTracker_Places comes first because it may renew `left`. Any negative hub reads the
// last element, which holds the total.
HubCounts ApTracker_CountLeft(i32 hub) {
    if (ApTracker_Places().empty()) return {};
    return hub < 0 ? s_tracker.left.back() : s_tracker.left[std::size_t(hub)];
}
