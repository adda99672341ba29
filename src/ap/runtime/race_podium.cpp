/*
 * Finds the track number and the location ids for the places of a race, and sends podium checks
 * again that the room lacks. `RacePodium_Current` prefers the pad of the entered race and falls
 * back to the level table if there is none. The frame hook doesn't look at the current race's
 * podium: it walks through the pads of the plan and reports a podium for each race whose win the
 * session already knows.
 */
#include "ap/runtime/race_podium.h"

#include "ap/contract/admission.h"
#include "ap/contract/content_plan.h"
#include "ap/contract/seed.h"
#include "ap/runtime/death_state.h"
#include "ap/runtime/features.h"
#include "ap/runtime/race_entry.h"
#include "ap/runtime/race_rules.h"
#include "ap/runtime/received_items.h"
#include "ap/session/ap_session.h"
#include "core/ids/game_mode.h"
#include "core/ids/item.h"
#include "core/ids/level.h"
#include "core/ids/location.h"
#include "core/ids/pad_number.h"
#include "game/engine/game_globals.h"

#include <algorithm>

using namespace ids;

namespace {
// Locations that are not positive become -1 in place, so each rung keeps its index.
PodiumIds idsOf(const std::array<i64, PodiumRungs>& locations) {
    PodiumIds ids;
    std::ranges::transform(locations, ids.begin(), [](i64 location) { return location > 0 ? location : -1; });
    return ids;
}

RacePodium podiumOf(const PlanPad& pad) { return {CheckTrack::PlanRecord0 + pad.physical, idsOf(pad.podiumLocations)}; }

// If the track of a cup's race also has a pad of its own, both races have the same podium checks.
RacePodium podiumOf(const PlanPad& cup, i32 number) {
    const PlanCupLeg& leg = cup.legs[std::size_t(number)];
    const PlanPad* const own = ContentPlan_GetTrackRecord(leg.standalonePad);
    // Each cup takes a block of `CupLegs` numbers, so the legs of different cups don't collide:
    // with four legs, leg 2 of cup pad 5 is `CupLeg0` + 22.
    return {CheckTrack::CupLeg0 + PlanPad::CupLegs * cup.physical + number, idsOf(own ? own->podiumLocations : leg.podiumLocations)};
}

RacePodium podiumOfLevel(const GameState& game) {  // used when `RaceEntry_Pad` is null
    constexpr i32 RaceTracks = 16;
    const i32 track = game.levelId >= 0 && game.levelId < LevelCount ? LevelTable[std::size_t(game.levelId)].apTrack : -1;
    if (track < 0 || !ContentPlan_IsBound()) return {};
    // Tracks from 16 on continue in the venue range: track 18 becomes `Venue16` + 2.
    RacePodium podium{track < RaceTracks ? CheckTrack::Retail0 + track : CheckTrack::Venue16 + track - RaceTracks};
    for (i32 rung = 0; rung < PodiumRungs; ++rung)
        if (const i64 location = Loc::podium(track, rung); ApSession_IsSlotLocation(location)) podium.ids[std::size_t(rung)] = location;
    return podium;
}

// Sends podium checks that the room lacks although the player has won the race, for example because the program was killed. Winning a race earns all checks of
// its podium.
void sendMissing(GameState&) {
    static std::pair<u64, u32> seen;
    if (!ContentPlan_IsBound() || !ApItems_AreComplete() || !ApSession_GetRoomFeedToken() || !Race_AllowsChecks() || g_death.hasForcedLoss) return;
    const std::pair<u64, u32> now{ContentPlan_GetBindingGeneration(), ApSession_GetLocationGeneration()};
    if (now == seen) return;
    // Set only after the conditions above have passed, so a change that arrives at a bad moment is
    // still handled later. The plan is walked again only when one of the two generations changes.
    seen = now;
    const auto send = [](const RacePodium& podium) { ApCheck_ReportPodiumFinish(podium.track, podium.ids, 1); };
    for (const PlanPad& pad : ContentPlan_Get().pads) {
        if (!pad.isCup && ApSession_IsWon(pad.winLocation)) send(podiumOf(pad));
        for (i32 leg = 0; pad.isCup && leg < PlanPad::CupLegs; ++leg)
            if (ApSession_IsWon(pad.legs[std::size_t(leg)].location)) send(podiumOf(pad, leg));
    }
}
}  // namespace

extern const ApFeature ApRacePodium{.frame = sendMissing};

RacePodium RacePodium_Current() {
    const GameState& game = Game();
    if (game.gameMode & (GameMode::Relic | GameMode::Crystal | GameMode::BossRace | GameMode::Hub)) return {};
    const PlanPad* const pad = RaceEntry_Pad();
    if (!pad) return podiumOfLevel(game);
    // A token race has no podium if the pad's first mode isn't the Trophy Race, unless `vekFirst`
    // is set.
    const bool isBeforeTrophy = !pad->isCup && !pad->vekFirst && RaceEntry_Current()->mode == TrackMode::Token && pad->modes[0] != TrackMode::Trophy;
    if (isBeforeTrophy || pad->physical >= PadNumber::Garage0) return {};
    return pad->isCup ? podiumOf(*pad, RaceEntry_Current()->leg) : podiumOf(*pad);
}
