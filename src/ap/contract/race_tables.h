// Tables about races and their checks that several sections of a seed's plan share.
#pragma once
#include "ap/contract/location_catalogue.h"
#include "ap/contract/plan_pad.h"
#include <optional>
#include <set>

struct RacedTrack {
    const Json* record = nullptr;
    std::string title;  // title in the names of the track's checks; the seed may choose that of a custom track
    TrackLocations at;
    i32 packageIndex = -1;
    i32 boxBlock = -1;  // first argument of Loc::box for this track; -1: the track isn't on the disc
    bool countsFruit = true;
    PlanPad* pad = nullptr;  // pad that leads to this track alone, not to a cup; null: none
};
struct PlanRace {
    enum Kind { OnPad, CupLeg, AgainstBoss } kind;  // CupLeg: in the cup of a pad; the legs of a boss's cup are AgainstBoss
    std::string trackId;
    CheckRoute route;           // without an award; `earning` returns the route with one
    bool isRepetition = false;  // Zyrox's Final Challenge on a track that is also raced elsewhere: the plan may leave this race out of the track's checks

    bool isRelicRace() const { return kind == OnPad && route.mode == "relic"; }
    CheckRoute earning(std::string award) const;
};
struct BoxSpot {  // an item box at a picked spot or reviewed place; the box's check must name this place, which is then kept in `place`
    i32 number = 0;
    bool isLedge = false, hasMaskAlternative = false;  // isLedge: reaching the box requires boosts; hasMaskAlternative: the Mask can replace them
    const SeatSpotRow* seat = nullptr;                 // the box's row in the program's list of reviewed places; null: the list has none for this box
    bool isGiven = false;
    PlanBoxPlace place = {};
};

inline constexpr std::array TrackModeNames{"trophy", "vek", "relic"};  // the plan's words for the kinds of races, by TrackMode

struct RaceTables {
    std::map<std::string, RacedTrack, std::less<>> tracks;
    std::vector<PlanRace> races;
    std::set<std::string, std::less<>> entries;  // ids of the races, cups and arenas that a pad or garage leads to
    CheckTable checks;                           // checks that the program expects; the plan must list exactly these
    std::map<i64, const Json*> planned;          // checks that the plan lists, by location
    // Checks that the plan lists, by owner, for example the id of a track or cup.
    std::map<std::string, std::vector<const Json*>, std::less<>> plannedOf;

    std::set<i32> retailIds, customSlots, namedBlocks, poolCups, gemCups;
    std::optional<bool> hasShortCups;  // true: races in cups have fewer laps. All cups must agree; empty: not known yet
    std::set<i64> letterItems;
    std::map<i64, BoxSpot> boxSpots;                 // boxes at picked spots or reviewed places, by location
    bool hasOpenPad = false;                         // true: at least one pad that requires no Keys leads to a track, a cup or an arena
    std::array<i32, 3> tierChecks{};                 // by relic tier: number of Relic Races with a check for the relic
    std::vector<std::string> encounterRequirements;  // ids of the requirements of the boss races, in the plan's order
};
