/*
 * Carries a race entered from a pad from the choice of its track until another level is requested.
 * `RaceEntry_Start` and `RaceEntry_StartNextLeg` only fill `waiting`; `RaceEntry_OnLevelRequest`
 * makes it `current` if the requested level matches, and the hook for loaded levels then takes
 * laps and time limit from `current`. The caller therefore has to request exactly the level it was
 * given. Pad lookups go through `RaceEntry_Pad`, which compares the room of the entry with the
 * present one, so that a pad number is not looked up in the plan of another seed.
 */
#include "ap/runtime/race_entry.h"

#include "ap/contract/admission.h"
#include "ap/contract/content_plan.h"
#include "ap/contract/seed.h"
#include "ap/runtime/characters.h"
#include "ap/runtime/features.h"
#include "ap/runtime/seed_track.h"
#include "core/ids/arena.h"
#include "core/ids/game_mode.h"
#include "core/ids/item.h"
#include "core/ids/kart.h"
#include "game/asks/level_entry.h"
#include "game/asks/seed_races.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"
#include "states/asks.h"
#include "tracks/runtime/active_track.h"

#include <algorithm>
#include <optional>
#include <utility>

using namespace ids;

namespace {
constexpr i32 UsualLaps = 3;

struct Entries {
    // Both can be filled at once: while the next leg of a cup waits for its level, the leg before
    // it is still current.
    std::optional<RaceEntryContext> waiting, current;
    // `returnPad` is the pad of the race that the last level change left, or -1 if that level had
    // no entry.
    i32 returnPad = -1, lastLevel = -1;
    bool setLaps = false;
    u64 room = 0;  // room in which the level was requested or restored (`ContentPlan_GetRoomIdentityHash`); 0: no seed was played
};
Entries s_entries;

// Prepares the track of a race and returns the level to load; -1: the track is not available. `place`: a pad, a leg of a cup or a boss.
template <class Place> i32 levelOf(const Place& place, i32 mode) {
    // A package counts only if the place has no retail level. If it has neither, the negative
    // `retailId` is returned and tells the caller that nothing can be loaded.
    if (place.vortex) return SeedTrack_SeatVenue(mode);
    if (place.retailId < 0 && place.packageIndex >= 0) return SeedTrack_Seat(place.packageIndex, mode);
    SeedTrack_Leave();
    return place.retailId;
}

template <class Place> bool isThere(const Place& place) {
    if (place.vortex) return SeedTrack_IsVenueReady();
    return place.retailId >= 0 || (place.packageIndex >= 0 && SeedTrack_IsReady(place.packageIndex));
}

// Changes only leg, level and laps, so pad, room and won legs carry over. The level may be
// negative, so callers must test it before they store the entry.
void toLeg(RaceEntryContext& race, const PlanPad& cup, i32 number) {
    const PlanCupLeg& leg = cup.legs[std::size_t(number)];
    race.leg = number;
    race.level = levelOf(leg, race.mode);
    race.laps = leg.laps;
}

// Keeps the bits below the current leg: on leg 2 the mask is (1 << 2) - 1 = 3, so only legs 0 and
// 1 remain. The test for a negative leg also prevents a shift by -1.
u32 wonBefore(const RaceEntryContext& race) { return race.leg < 0 ? 0 : race.wonLegs & ((1u << race.leg) - 1); }

// The first level after a race of the seed gets the usual three laps back, unless the seed sets another number of laps for this level.
void setLaps(GameState& game) {
    const auto& race = s_entries.current;
    if (race && race->laps > 0)
        game.lapCount = i8(race->laps);
    else if (s_entries.setLaps)
        game.lapCount = UsualLaps;
    // Must come last, because the test above needs the value from the previous level. After a race
    // with 5 laps, the next level without an entry gets 3, and the one after that keeps its own
    // number.
    s_entries.setLaps = race.has_value();
}

void setTimeLimit(GameState& game) {
    constexpr i32 OfOtherLevels = 3 * 60 * 960;
    if (!(game.gameMode & GameMode::Crystal)) return;
    // A level below Blast Yard gives a negative difference, which becomes a huge index, so the
    // single size test below rejects levels on both sides of the table.
    const auto arena = std::size_t(game.levelId - Level::BlastYard);
    const PlanPad* const pad = RaceEntry_Pad();
    game.timeLimit = pad && pad->timeLimitTicks ? pad->timeLimitTicks : arena < CrystalTicks.size() ? CrystalTicks[arena] : OfOtherLevels;
}

void setRules(GameState& game) {
    setLaps(game);
    setTimeLimit(game);
}

bool isLegWon(const GameState& game) {
    const Driver* const player = game.drivers[0];
    // Rank 0 is first place. Without the Finished flag, a player who is merely leading would count
    // as the winner.
    return player && (player->kartFlags & KartFlag::Finished) && !player->rank;
}

void goOnRestored(GameState& game) {
    s_entries.room = ContentPlan_GetRoomIdentityHash();  // an adventure's state can be loaded only in its own room, so the restored race belongs to this room
    const auto& race = s_entries.current;
    if (!race || race->leg < 0) return;
    // With `wonLegs` 7 on leg 2 and a state from before the finish, this gives 7 & 3 = 3, so leg 2
    // has to be won again.
    s_entries.current->wonLegs = wonBefore(*race) | u32(isLegWon(game)) << race->leg;  // the restored state may be from before the player won this leg
}
}  // namespace

extern const ApFeature ApRaceEntry{.levelLoaded = setRules, .stateRestored = goOnRestored};

bool RaceEntry_IsBusy() { return s_entries.waiting || s_entries.current; }

bool RaceEntry_HasTracks(const PlanPad& pad) { return pad.isCup ? std::ranges::all_of(pad.legs, isThere<PlanCupLeg>) : isThere(pad); }

bool RaceEntry_HasTrack(const PlanEncounter& boss) { return isThere(boss); }
// Stores no entry, so `RaceEntry_IsBusy` doesn't change and nothing waits for the level request.
i32 RaceEntry_LevelOfBoss(const PlanEncounter& boss) {
    const i32 level = levelOf(boss, TrackMode::Trophy);
    ActiveTrack_SetLaps(UsualLaps);  // a custom track's own number of laps doesn't count against a boss
    return level;
}

i32 RaceEntry_Start(const PlanPad& pad, i32 mode) {
    if (RaceEntry_IsBusy()) return -1;
    RaceEntryContext race = {.pad = pad.physical, .mode = mode, .laps = pad.laps, .room = ContentPlan_GetRoomIdentityHash()};
    if (mode == TrackMode::Relic && pad.relicLaps) race.laps = pad.relicLaps;
    if (pad.isCup)
        toLeg(race, pad, 0);
    else
        race.level = levelOf(pad, mode);
    // Failing before `waiting` is written leaves no entry behind, so the player can try another
    // pad at once.
    if (race.level < 0) return -1;
    s_entries.waiting = race;
    return race.level;
}

i32 RaceEntry_StartNextLeg() {
    const PlanPad* const pad = RaceEntry_Pad();
    if (!pad || !pad->isCup || s_entries.current->leg + 1 >= PlanPad::CupLegs) return -1;
    // Works on a copy, so the current leg stays untouched if the next track can't be loaded.
    RaceEntryContext race = *s_entries.current;
    toLeg(race, *pad, race.leg + 1);
    if (race.level < 0) return -1;
    s_entries.waiting = race;
    return race.level;
}

bool RaceEntry_CountWonLeg() {
    constexpr u32 All = (1u << PlanPad::CupLegs) - 1;
    auto& race = s_entries.current;
    if (!race || race->leg < 0) return false;
    // Winning a leg twice sets the same bit and counts once. With four legs `All` is 15; legs 0, 1
    // and 3 give only 11.
    race->wonLegs |= 1u << race->leg;
    return race->wonLegs == All;
}

void RaceEntry_OnLevelRequest(i32 level) {
    auto& [waiting, current, returnPad, lastLevel, hasLaps, room] = s_entries;
    // A waiting entry skips this shortcut, because the next race may use the same level number as
    // the last one.
    if (!waiting && level == lastLevel) return;  // the same level is loaded again, for example for another attempt
    // Has to be read before `current` is replaced in the next line.
    returnPad = current ? current->pad : -1;
    current = waiting && waiting->level == level ? std::exchange(waiting, {}) : std::nullopt;
    waiting.reset();
    lastLevel = level;
    room = ContentPlan_GetRoomIdentityHash();
    ApCharacter_OnRaceEntered(RaceEntry_Pad());
}

const RaceEntryContext* RaceEntry_Current() { return s_entries.current ? &*s_entries.current : nullptr; }
const RaceEntryContext* ApEntry_CurrentRaceEntry() { return RaceEntry_Current(); }
i32 ApEntry_ReturnPad() { return ContentPlan_IsBound() ? s_entries.returnPad : -1; }

const PlanPad* RaceEntry_Pad() {
    const RaceEntryContext* const race = RaceEntry_Current();
    return race && race->room == ContentPlan_GetRoomIdentityHash() ? ContentPlan_GetTrackRecord(race->pad) : nullptr;
}

bool RaceEntry_IsOfOtherSeed() {
    const u64 now = ContentPlan_GetRoomIdentityHash();
    // Uses the room of the last level request instead of the entry's, so levels without an entry
    // are covered too. If either number is 0, there is no seed to compare.
    return now && s_entries.room && s_entries.room != now && !(Game().gameMode & GameMode::Hub);
}

const PlanCupLeg* RaceEntry_Leg() {
    const PlanPad* const pad = RaceEntry_Pad();
    return pad && pad->isCup ? &pad->legs[std::size_t(RaceEntry_Current()->leg)] : nullptr;
}

void RaceEntry_WriteIdentity(RaceEntryIdentity& out) {
    out = {};
    CustomTrackIdentity track;
    ActiveTrack_WriteStateIdentity(track);
    out.requestKind = track.modeKind;
    std::ranges::copy(track.uuid, out.track[0]);
    std::copy_n(track.levelDigest, sizeof out.track[1], out.track[1]);
    std::copy_n(track.vramDigest, sizeof out.track[2], out.track[2]);
    if (Game().gameMode & GameMode::Adventure) out.reference = ContentPlan_GetRoomIdentityHash();
    const RaceEntryContext* const race = RaceEntry_Current();
    if (!race || race->level != Game().levelId) return;
    const PlanCupLeg* const leg = RaceEntry_Leg();
    out.location = leg ? u64(leg->location) : 0;
    out.isMultiworld = 1;
    // Holds the wins before this leg rather than `wonLegs`, so winning the current leg doesn't
    // change the identity. Without a cup, leg -1 is written as 0xFFFFFFFF.
    const u32 words[] = {u32(race->pad), u32(race->mode), u32(race->laps), u32(race->leg), wonBefore(*race)};
    std::ranges::copy(words, out.words);
}

u32 RaceEntry_ContentSlot() { return u32(Game().bossId) + 1; }
