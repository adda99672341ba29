/*
 * Works out which checks, pads and races are within reach with the items held now. The seed's
 * logic is run for all its checks at once, and the answers are kept in s_logic until the progress
 * generation changes. Queries for a single location look up their answer there. The state of a pad
 * joins these answers with the access to its races, its racer lock and the locations still
 * unchecked.
 */
#include "ap/runtime/entry_state.h"

#include "ap/contract/admission.h"
#include "ap/contract/ap_logic.h"
#include "ap/contract/check_names.h"
#include "ap/contract/entry_progress.h"
#include "ap/contract/plan_lookups.h"
#include "ap/contract/seed.h"
#include "ap/contract/seed_progress.h"
#include "ap/contract/slot_options.h"
#include "ap/runtime/characters.h"
#include "ap/runtime/letters.h"
#include "ap/runtime/needed_tracks.h"
#include "ap/runtime/received_items.h"
#include "ap/session/ap_session.h"
#include "core/ids/character.h"
#include "core/ids/item.h"
#include "core/ids/location.h"

#include <algorithm>

using namespace ids;

namespace {
// The generation starts with all bits set, so that the first query computes the answers instead of
// reading the empty ones.
struct {
    LogicAnswers answers;
    u64 generation = ~u64(0);
} s_logic;

// The seed's own logic may ignore letters that a check requires.
void takeOutLetters() {
    // The answers are matched to the checks by index, so both must keep the same order.
    const std::vector<LogicCheck>& checks = ContentPlan_Logic().checks;
    for (std::size_t i = 0; i < checks.size(); ++i)
        if (s_logic.answers.reachable[i] && !ApLetter_StillToCome(checks[i].location).empty()) s_logic.answers.reachable[i] = false;
}

// Leaves `answers` unset, because answers() itself needs this source to compute them;
// ApLogic_Source adds them afterwards.
LogicSource heldNow() {
    const PlanRacers& racers = ContentPlan_Get().racers;
    const CharacterId first = CharacterId(racers.present ? racers.startingRacer : ContentPlan_Options().startingCharacter);
    return {.logic = ContentPlan_Logic(),
            .held = ApItems_CountForLogic,
            .bossWins = [] { return ApBoss_CountWins(ApSession_GetBossWonBits()); },
            .selectedRacer = num(toSlot(first)),
            .racersAreItems = racers.present,
            .boosts = LogicSource::Boosts(ContentPlan_Options().progressiveBoost)};
}

const LogicAnswers& answers() {
    // A changed generation runs the whole logic again. Letters must be taken out after each run,
    // as it writes to the same answers.
    if (const u64 now = ApEntry_ProgressGeneration(); s_logic.generation != now) {
        ApLogic_AnswerAll(heldNow(), s_logic.answers);
        takeOutLetters();
        s_logic.generation = now;
    }
    return s_logic.answers;
}

bool hasOpenRace(const PlanPad& pad) {
    const auto enters = [&](i32 mode) { return ApEntry_IsModeAccessible(pad, mode, ApEntry_Progress()); };
    // A pad without a list of modes is asked about mode 0. Otherwise only the first modeCount
    // entries are in use, so the search must stop there.
    return pad.modeCount == 0 ? enters(0) : std::any_of(pad.modes.begin(), pad.modes.begin() + pad.modeCount, enters);
}
}  // namespace

LogicSource ApLogic_Source() {
    LogicSource source = heldNow();
    // The pointer leads to the shared cache, whose content changes when a later query finds new
    // progress.
    source.answers = &answers();
    return source;
}

const ProgressSource& ApEntry_Progress() {
    static const ProgressSource source{.held = ApItems_Count, .isChecked = ApSession_IsLocationChecked};
    return source;
}

// Compare the result only for equality: it is a hash, not a count that grows.
u64 ApEntry_ProgressGeneration() {
    const u64 parts[] = {ContentPlan_GetBindingGeneration(), ApItems_GetGeneration(), ApSession_GetLocationGeneration(), ApSession_GetBossWonBits(),
                         NeededTracks_Generation()};
    u64 mixed = 0;
    // Multiplying after each part makes its position matter, so equal changes in two parts don't
    // cancel out. With two parts and the factor P, (1, 0) ends as P * P but (0, 1) as P.
    for (const u64 part : parts) mixed = (mixed ^ part) * 0x100000001B3u;
    return mixed;
}

u64 ApEntry_TextGeneration() {
    constexpr u64 Spread = 0x9E3779B97F4A7C15u;
    // Doubling leaves the lowest bit free for the scout flag. Without Spread, one more banked
    // fruit would add 1 just as the flag does, and the two changes could not be told apart.
    return ApEntry_ProgressGeneration() * 2 + ApSession_HasScoutInfo() + u64(ApSession_GetQuennaBanked()) * Spread;
}

// Unknown means that the seed isn't bound, its logic wasn't accepted, or the logic has no such
// check.
LogicStatus ApLogic_LocationStatus(i64 location) {
    const WinLogic& logic = ContentPlan_Logic();
    if (logic.state != WinLogic::State::Accepted || !ContentPlan_IsBound()) return LogicStatus::Unknown;
    // This binary search needs the checks sorted by location. It returns the first one that isn't
    // smaller, so the next line must still compare for equality.
    const auto found = std::ranges::lower_bound(logic.checks, location, {}, &LogicCheck::location);
    if (found == logic.checks.end() || found->location != location) return LogicStatus::Unknown;
    return answers().reachable[std::size_t(found - logic.checks.begin())] ? LogicStatus::InLogic : LogicStatus::OutOfLogic;
}

CheckState ApCheck_State(i64 location) {
    if (location <= 0 || !ApSession_IsSlotLocation(location)) return CheckState::Absent;
    // Comes before the logic, so a checked location is Done even if the logic calls it out of
    // reach or doesn't know it.
    if (ApSession_IsLocationChecked(location)) return CheckState::Done;
    const LogicStatus status = ApLogic_LocationStatus(location);
    return status == LogicStatus::InLogic ? CheckState::InLogic : status == LogicStatus::Unknown ? CheckState::Unknown : CheckState::OutOfLogic;
}

// A negative racerLock means that the pad requires no racer.
bool ApEntry_HasRacer(const PlanPad& pad) { return pad.racerLock < 0 || ApCharacter_IsAvailable(pad.racerLock); }

bool ApEntry_IsOpen(i32 number) {
    const PlanPad* const pad = ContentPlan_GetTrackRecord(number);
    return pad && pad->hasEntry && hasOpenRace(*pad) && ApEntry_HasRacer(*pad);
}

// False also for locations that many races can give, for example hits.
static bool isOpenHere(i64 location) {
    const std::string& kind = ContentPlan_CheckLabel(location).kind;
    return ApSession_IsLocationOpen(location) && location != ids::Loc::QuennaGlobal && kind != "itemsanity" && !kind.starts_with("hit");
}

bool ApEntry_RaceGives(const PlanPad& pad, i32 mode) { return std::ranges::any_of(ContentPlan_GetRaceChecks(pad.physical, mode), isOpenHere); }
bool ApEntry_GivesNow(const PlanPad& pad, i32 mode) {
    // A location whose letter is still to come can't be gained in this race yet, although it is
    // unchecked.
    const auto isThere = [](i64 location) { return isOpenHere(location) && ApLetter_StillToCome(location).empty(); };
    return std::ranges::any_of(ContentPlan_GetRaceChecks(pad.physical, mode), isThere);
}

i32 ApTracker_CountInLogic(i32 pad) {
    // Locations with unknown logic aren't counted here, while ApEntry_AccessState treats them as
    // in logic.
    return i32(std::ranges::count_if(ContentPlan_GetLocationList(pad), [](i64 location) {
        return ApSession_IsLocationOpen(location) && ApLogic_LocationStatus(location) == LogicStatus::InLogic;
    }));
}

EntryState ApEntry_AccessState(i32 number) {
    const PlanPad* const pad = ContentPlan_GetTrackRecord(number);
    if (!pad || !pad->hasEntry) return EntryState::NothingLeft;
    // Tested before the locations, so a closed pad is Locked even when no check is left on it.
    if (!ApEntry_IsOpen(number)) return EntryState::Locked;
    EntryState state = EntryState::NothingLeft;
    for (const i64 location : ContentPlan_GetLocationList(number)) {
        if (!ApSession_IsLocationOpen(location)) continue;
        // One location that isn't out of logic settles the result. With two open locations, one
        // out of logic and one unknown, the pad is InLogic; it is OutOfLogic only if both are out
        // of logic.
        if (ApLogic_LocationStatus(location) != LogicStatus::OutOfLogic) return EntryState::InLogic;
        state = EntryState::OutOfLogic;
    }
    return state;
}
