/*
 * Turns a numeric check code into a location id. A table of code ranges selects a function, which
 * gets the code's offset in its range and splits it: the quotient gives the track, pad or arena,
 * the remainder the part of it. One group of functions reads the location from the bound content
 * plan, another computes it and asks whether the seed has it. No state is kept between calls, so
 * an answer follows the plan and session of the moment.
 */
#include "ap/runtime/check_codes.h"

#include "ap/contract/content_plan.h"
#include "ap/contract/seed.h"
#include "ap/contract/seed_progress.h"
#include "ap/runtime/received_items.h"
#include "ap/session/ap_session.h"
#include "core/ids/item.h"
#include "core/ids/level.h"
#include "core/ids/location.h"
#include "core/ids/pad_number.h"
#include <algorithm>

using namespace ids;

namespace {
namespace Outcome {
// Outcomes 0 to 4 are podium rungs and 6 to 8 the three letters; 11 to 15 have no location and
// give 0.
enum : i32 { Quenna = 5, Letter0 = 6, Perfect = 9, Lap = 10 };
}

// The tests build on each other: below Perfect, with 5 already handled, just 6 to 8 remain, so
// outcome 7 reads letterLocations[1]. The outcome must not be negative.
i64 outcomeOf(const PlanPad& pad, i32 outcome) {
    if (outcome < Outcome::Quenna) return pad.podiumLocations[std::size_t(outcome)];
    if (outcome == Outcome::Quenna) return pad.quennaLocation;
    if (outcome < Outcome::Perfect) return pad.letterLocations[std::size_t(outcome - Outcome::Letter0)];
    return outcome == Outcome::Perfect ? pad.perfectLocation : outcome == Outcome::Lap ? pad.lapLocation : 0;
}

bool hasMode(const PlanPad& pad, i32 mode) {
    // The count is clamped because one larger than the array would move `end` past it.
    const auto end = pad.modes.begin() + std::clamp<i32>(pad.modeCount, 0, PlanPad::MostModes);
    return std::find(pad.modes.begin(), end, mode) != end;
}
bool isArena(const PlanPad& pad) { return pad.crystalTarget > 0; }
i64 winOf(const PlanPad& pad) { return isArena(pad) ? pad.crystalLocation : pad.winLocation; }

// n: the code minus the first code of its range; step: number of codes for each pad
const PlanPad* padOf(i32 n, i32 step) { return ContentPlan_GetTrackRecord(n / step); }

// Cups and arenas have a win whatever their modes are; another pad needs a race that counts as its
// Trophy Race.
i64 raceWin(i32 n) {
    const PlanPad* const pad = padOf(n, 1);
    const bool hasTrophy = pad && (hasMode(*pad, TrackMode::Trophy) ||
                                   (pad->vekFirst && hasMode(*pad, TrackMode::Token)));  // with vekFirst the token race is also the Trophy Race
    return pad && (pad->isCup || isArena(*pad) || hasTrophy) ? winOf(*pad) : 0;
}
i64 tokenWin(i32 n) {
    const PlanPad* const pad = padOf(n, 1);
    return pad && !pad->isCup && hasMode(*pad, TrackMode::Token) ? pad->vekLocation : 0;
}
i64 relicWin(i32 n) {
    const PlanPad* const pad = padOf(n, 3);
    // Three tiers for each pad: offset 7 is tier 1 of pad 2.
    return pad && !pad->isCup && hasMode(*pad, TrackMode::Relic) ? pad->relicTiers[std::size_t(n % 3)] : 0;
}
i64 outcome(i32 n) {
    const PlanPad* const pad = padOf(n, 16);
    return pad ? outcomeOf(*pad, n % 16) : 0;
}
i64 crystal(i32 n) {
    const PlanPad* const pad = padOf(n, PlanPad::Crystals);
    return pad && n % PlanPad::Crystals < pad->crystalCount ? pad->crystalLocations[std::size_t(n % PlanPad::Crystals)] : 0;
}
i64 crystalOfArena(i32 n) {  // 20 codes for each arena, in the order of CrystalArenas
    // The index needs no test here, because the table row of this function has as many codes as 20
    // times the size of CrystalArenas.
    const i32 level = CrystalArenas[std::size_t(n / PlanPad::Crystals)];
    if (!ContentPlan_IsBound()) return 0;
    for (const PlanPad& pad : ContentPlan_Get().pads)
        if (isArena(pad) && pad.retailId == level && n % PlanPad::Crystals < pad.crystalCount) return pad.crystalLocations[std::size_t(n % PlanPad::Crystals)];
    return 0;
}
i64 box(i32 n) {
    const PlanPad* const pad = padOf(n, 64);
    return pad && n % 64 < pad->boxCount ? pad->boxLocations[std::size_t(n % 64)] : 0;
}

const PlanCupLeg* legOf(i32 pad, i32 leg) {
    const PlanPad* const cup = ContentPlan_GetTrackRecord(pad);
    return cup && cup->isCup && leg < PlanPad::CupLegs ? &cup->legs[std::size_t(leg)] : nullptr;
}
i64 cupWin(i32 n) {
    const i32 part = n % 8;  // 0: the whole cup; from 1: its legs
    // Offset 19 is cup 2, part 3, so leg index 2. A part whose leg doesn't exist falls through to
    // the last line, where `!part` keeps it from returning the win of the whole cup.
    if (const PlanCupLeg* const leg = part ? legOf(n / 8, part - 1) : nullptr) return leg->location;
    const PlanPad* const cup = padOf(n, 8);
    return !part && cup && cup->isCup ? cup->winLocation : 0;
}
i64 legQuenna(i32 n) {
    const PlanCupLeg* const leg = legOf(n / 4, n % 4);
    return leg ? leg->quennaLocation : 0;
}
i64 legLap(i32 n) {
    const PlanCupLeg* const leg = legOf(n / 4, n % 4);
    return leg ? leg->lapLocation : 0;
}
i64 legRung(i32 n) {
    // Five rungs for each of four legs: offset 33 is cup 1, leg 2, rung 3.
    const PlanCupLeg* const leg = legOf(n / 20, n % 20 / 5);
    return leg ? leg->podiumLocations[std::size_t(n % 5)] : 0;
}

// 0: the seed has no such location.
i64 ifInSeed(i64 location) { return ContentPlan_IsBound() && ApSession_IsSlotLocation(location) ? location : 0; }

i64 podium(i32 n) {
    // rows 48 and 49 are the disc's last two tracks; 16 to 47 are custom tracks, without checks here
    constexpr i32 Tracks = 16, LateRow = 48;
    // Offset 247 is row 49 and rung 2, which becomes track 17; a custom row becomes -1.
    const i32 row = n / 5, track = row < Tracks ? row : row >= LateRow ? row - LateRow + Tracks : -1;
    return track < 0 ? 0 : ifInSeed(Loc::podium(track, n % 5));
}
i64 trial(i32 n) { return ifInSeed(n / 2 ? Loc::token(16 + n % 2) : Loc::trophy(16 + n % 2)); }
// Boxes count from 1: offset 32 is box 3 of track 2.
i64 retailBox(i32 n) { return ifInSeed(Loc::box(n / 15, n % 15 + 1)); }

struct Range {  // `locate` gets the code minus `first`, and returns a location; 0 or below: none
    i32 first, count;
    i64 (*locate)(i32 n);
};
constexpr i32 Pads = PadNumber::FifthGemCup + 1, PlanRecords = PadNumber::Vortex + 1;
// The first row that contains a code wins, so ranges must not overlap. The count is in codes, not
// pads: it has to match the divisor in the row's function, as with cupWin, which divides by 8 and
// has 8 * PlanRecords codes.
constexpr Range Ranges[] = {
    {CheckCode::RewardBit0, 256, [](i32 n) { return Loc::ofRewardBit(n); }},
    {CheckCode::Podium0, 5 * CheckTrack::Vortex, podium},
    {CheckCode::Trial0, 4, trial},
    {CheckCode::Vortex0, 14, ApVortex_LocationId},
    {CheckCode::Perfect0, ApTrackCount, [](i32 n) { return ifInSeed(Loc::perfect(n)); }},
    {CheckCode::Box0, 15 * ApTrackCount, retailBox},
    {CheckCode::Letter0, 3 * ApTrackCount, [](i32 n) { return ifInSeed(Loc::letter(n / 3, n % 3)); }},
    {CheckCode::VortexLetter0, 3, [](i32 n) { return ApVortex_LocationId(n + 5); }},
    {CheckCode::Quenna0, ApTrackCount, [](i32 n) { return ifInSeed(Loc::quenna(n)); }},
    {CheckCode::PlanTrophy0, Pads, raceWin},
    {CheckCode::PlanToken0, Pads, tokenWin},
    {CheckCode::PlanRelic0, 3 * Pads, relicWin},
    {CheckCode::ArenaCrystal0, 20 * i32(CrystalArenas.size()), crystalOfArena},
    {CheckCode::Outcome0, 16 * PlanRecords, outcome},
    {CheckCode::Crystal0, 20 * Pads, crystal},
    {CheckCode::Cup0, 8 * PlanRecords, cupWin},
    {CheckCode::CupLegQuenna0, 4 * PlanRecords, legQuenna},
    {CheckCode::CupLegLap0, 4 * PlanRecords, legLap},
    {CheckCode::CupLegPodium0, 20 * PlanRecords, legRung},
    {CheckCode::PlanBox0, 64 * PlanRecords, box},
};

const Range* rangeOf(i32 code) {
    const Range* const range = std::ranges::find_if(Ranges, [code](const Range& row) { return code >= row.first && code < row.first + row.count; });
    return range == std::end(Ranges) ? nullptr : range;
}
}  // namespace

i64 ApLocation_ResolveId(i32 code) {
    const Range* const range = rangeOf(code);
    const i64 location = range ? range->locate(code - range->first) : 0;
    // An unknown code and a function that found nothing both arrive here as 0 or below, and
    // callers see -1 for either.
    return location > 0 ? location : -1;
}

LetterState ApEntry_LetterState(const PlanPad* pad) {
    LetterState state;
    if (!pad) return state;
    for (std::size_t i = 0; i < state.locations.size(); ++i) {
        // A location of 0 or below leaves the default -1, so callers have one value to test for.
        // Whether the letter was received doesn't depend on it.
        if (pad->letterLocations[i] > 0) state.locations[i] = pad->letterLocations[i];
        state.received[i] = pad->letterItems[i] > 0 && ApItems_Count(pad->letterItems[i]) > 0;
    }
    return state;
}
