#include "ap/runtime/race_entry.h"

#include "ap/contract/admission.h"
#include "ap/contract/content_plan.h"
#include "ap/contract/seed.h"
#include "ap/runtime/characters.h"
#include "ap/runtime/features.h"
#include "ap/runtime/seed_track.h"
#include "core/ids/item.h"
#include "game/asks/level_entry.h"
#include "game/asks/seed_races.h"
#include "game/engine/game_globals.h"

#include <algorithm>
#include <optional>
#include <utility>

using namespace ids;

namespace {
constexpr i32 UsualLaps = 3;

struct Entries {
    std::optional<RaceEntryContext> waiting, current;
    i32 returnPad = -1, lastLevel = -1;
    bool setLaps = false;
};
Entries s_entries;

// Both pads and legs of cups lead to a track of the game or to an installed one.
template <class Place> i32 levelOf(const Place& place, i32 mode) {
    if (place.retailId < 0 && !place.vortex && place.packageIndex >= 0) return SeedTrack_Seat(place.packageIndex, mode);
    SeedTrack_Leave();
    return place.retailId;
}

template <class Place> bool isThere(const Place& place) {
    return place.retailId >= 0 || (!place.vortex && place.packageIndex >= 0 && SeedTrack_IsReady(place.packageIndex));
}

void toLeg(RaceEntryContext& race, const PlanPad& cup, i32 number) {
    const PlanCupLeg& leg = cup.legs[std::size_t(number)];
    race.leg = number;
    race.level = levelOf(leg, race.mode);
    race.laps = leg.laps;
}

// The number of laps has to be right before the race is set up.
void setLaps(GameState& game) {
    const auto& race = s_entries.current;
    if (race && race->laps > 0)
        game.lapCount = i8(race->laps);
    else if (s_entries.setLaps)
        game.lapCount = UsualLaps;
    s_entries.setLaps = race.has_value();
}
}  // namespace

extern const ApFeature ApRaceEntry{.levelLoaded = setLaps};

bool RaceEntry_IsBusy() { return s_entries.waiting || s_entries.current; }

bool RaceEntry_HasTracks(const PlanPad& pad) { return pad.isCup ? std::ranges::all_of(pad.legs, isThere<PlanCupLeg>) : isThere(pad); }

bool RaceEntry_HasTrack(const PlanEncounter& boss) { return isThere(boss); }
i32 RaceEntry_LevelOfBoss(const PlanEncounter& boss) { return levelOf(boss, TrackMode::Trophy); }

i32 RaceEntry_Start(const PlanPad& pad, i32 mode) {
    if (RaceEntry_IsBusy()) return -1;
    RaceEntryContext race = {.pad = pad.physical, .mode = mode, .laps = pad.laps, .room = ContentPlan_GetRoomIdentityHash()};
    if (mode == TrackMode::Relic && pad.relicLaps) race.laps = pad.relicLaps;
    if (pad.isCup)
        toLeg(race, pad, 0);
    else
        race.level = levelOf(pad, mode);
    if (race.level < 0) return -1;
    s_entries.waiting = race;
    return race.level;
}

i32 RaceEntry_StartNextLeg() {
    const PlanPad* const pad = RaceEntry_Pad();
    if (!pad || !pad->isCup || s_entries.current->leg + 1 >= PlanPad::CupLegs) return -1;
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
    race->wonLegs |= 1u << race->leg;
    return race->wonLegs == All;
}

void RaceEntry_OnLevelRequest(i32 level) {
    auto& [waiting, current, returnPad, lastLevel, hasLaps] = s_entries;
    if (!waiting && level == lastLevel) return;  // the same race again
    returnPad = current ? current->pad : -1;
    current = waiting && waiting->level == level ? std::exchange(waiting, {}) : std::nullopt;
    waiting.reset();
    lastLevel = level;
    ApCharacter_OnRaceEntered(RaceEntry_Pad());
}

const RaceEntryContext* RaceEntry_Current() { return s_entries.current ? &*s_entries.current : nullptr; }
const RaceEntryContext* ApEntry_CurrentRaceEntry() { return RaceEntry_Current(); }
i32 ApEntry_ReturnPad() { return s_entries.returnPad; }

const PlanPad* RaceEntry_Pad() {
    const RaceEntryContext* const race = RaceEntry_Current();
    return race && race->room == ContentPlan_GetRoomIdentityHash() ? ContentPlan_GetTrackRecord(race->pad) : nullptr;
}

const PlanCupLeg* RaceEntry_Leg() {
    const PlanPad* const pad = RaceEntry_Pad();
    return pad && pad->isCup ? &pad->legs[std::size_t(RaceEntry_Current()->leg)] : nullptr;
}
