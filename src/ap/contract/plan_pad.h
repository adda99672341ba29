// What the pads of the hubs lead to in a seed, and the locations that can be checked there. A boss's cup is a `PlanPad`, too.
#pragma once
#include "core/types.h"
#include <array>
#include <string>

struct PlanBoxPlace {
    std::array<i16, 3> pos{};
    i16 rotY = 0;
    bool operator==(const PlanBoxPlace&) const = default;
};
struct PlanCupLeg {
    std::string trackId, legId, name;
    i32 retailId = -1, packageIndex = -1, customSlot = -1, namedBlock = -1;
    bool vortex = false;
    i32 laps = 0;
    i64 location = 0, lapLocation = 0, quennaLocation = 0;  // 0: no such check
    std::array<i64, 5> podiumLocations{};
    i32 standalonePad = -1;  // pad that leads to this track alone, not to a cup; -1: none
};

struct PlanPad {
    static constexpr int MostModes = 3, MostBoxes = 50, MostExclusions = 16, Crystals = 20, CupLegs = 4;

    i32 physical = -1, hub = 0, keys = 0;
    bool hasEntry = false;
    std::string entryId, ownerId, displayName, checkName;  // checkName: title in the names of the pad's checks
    i32 racerLock = -1;                                    // character that the pad requires; -1: any

    // The track. `retailId`: its level on the disc (crystal arenas, too); `packageIndex`, `customSlot` and `namedBlock`: only for custom tracks.
    i32 retailId = -1, packageIndex = -1, customSlot = 0, namedBlock = -1;
    bool vortex = false;
    i32 laps = 0, relicLaps = 0;  // relicLaps 0: the same as laps

    // The races on the pad's own track, in the order in which the pad offers them. Cups and arenas have none here.
    i32 modeCount = 0;
    // modes: 0 Trophy Race, 1 VEK Challenge, 2 Relic Race; modeStage: 2 if the race also requires `secondStageRule`, else 1
    std::array<i32, MostModes> modes{}, modeStage{};
    bool twoStage = false, vekFirst = false;
    std::string originLetters;  // three letters that replace V, E and K; empty: not replaced
    bool placedLetters = false;

    // Locations; 0: no such check.
    i64 winLocation = 0, vekLocation = 0, perfectLocation = 0, quennaLocation = 0, lapLocation = 0;
    std::array<i64, 3> relicTiers{}, letterLocations{};
    std::array<i64, 3> letterItems{};  // item ids; 0: the letter is no item
    std::array<i64, 5> podiumLocations{};
    i32 quennaModes = 0;  // races that can earn a Quenna check: bit 0 Trophy Race, bit 1 VEK Challenge

    // Item boxes: the first `boxCount` entries of the next three arrays; location 0: no box. `excludedCount` to `seatMask` are set only by `SeatBoxesOnCrates`.
    i32 boxCount = 0;
    std::array<i64, MostBoxes> boxLocations{};
    std::array<i32, MostBoxes> boxSpotNumbers{};
    std::array<PlanBoxPlace, MostBoxes> boxPlaces{};  // set only for boxes on picked spots or reviewed places
    bool hasBoxSpotSet = false;
    i32 excludedCount = 0;
    bool excludedCarried = false;
    std::array<i32, MostExclusions> excludedOrdinals{};
    std::array<std::array<i16, 3>, MostExclusions> excludedPositions{};
    i32 crateTotal = 0, crateLimit = 0, seatMask = 0;

    // A crystal arena. `crystalTarget`: crystals to collect, 0 if the pad has no arena; `crystalCount`: crystals that are checks, 20 or 0.
    i32 crystalTarget = 0, timeLimitTicks = 0, crystalCount = 0;
    i64 crystalLocation = 0;
    std::array<i64, Crystals> crystalLocations{};

    // A cup. `sweepLocation`: check for winning all four races; 0: no such check.
    bool isCup = false;
    i32 cupIndex = -1, gemPad = 0;  // cupIndex: -1 for a Gem Cup or a boss's cup, 0 to 43 for any other; gemPad: 100 to 104 for a Gem Cup, else 0
    i64 sweepLocation = 0;
    std::array<PlanCupLeg, CupLegs> legs;

    // What the player must hold for the pad (`rule`), and for the pad's races after the first one (`secondStageRule`). distinct: several copies of an item
    // count as one.
    struct Rule {
        bool present = false, distinct = false;
        i32 count = 0;
        u32 families = 0;  // items that count for the rule, one bit each: bit 0 Trophy to bit 14 Key
    } rule, secondStageRule;
};
