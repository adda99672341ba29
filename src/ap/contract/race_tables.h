// What the sections about races tell each other while a plan is read: its tracks, every race on them, and the checks that follow. Checks that several
// races of a track share are made from the list of races, so nobody keeps a list of his own.
#pragma once
#include "ap/contract/location_catalogue.h"
#include "ap/contract/plan_pad.h"
#include <optional>
#include <set>

struct RacedTrack {
    const Json* record = nullptr;
    std::string title;  // in the room
    TrackLocations at;
    i32 packageIndex = -1;
    i32 boxBlock = -1;  // of Loc::box, for a track of the disc
    bool countsFruit = true;
    PlanPad* pad = nullptr;  // where it stands alone
};
struct PlanRace {
    enum Kind { OnPad, CupLeg, AgainstBoss } kind;  // a leg of a boss's cup is a race against him
    std::string trackId;
    CheckRoute route;           // what it earns is named by each check
    bool isRepetition = false;  // of a track that is raced elsewhere, too: a plan may leave the race out of the track's checks

    bool isRelicRace() const { return kind == OnPad && route.mode == "relic"; }
    CheckRoute earning(std::string award) const;
};
struct BoxSpot {  // where one item box stands, as its check has to tell
    i32 number = 0;
    bool isLedge = false, hasMaskAlternative = false;  // reached with boosts, or with the Mask instead
    const SeatSpotRow* seat = nullptr;                 // the reviewed place
    bool isGiven = false;
    PlanBoxPlace place = {};
};

inline constexpr std::array TrackModeNames{"trophy", "vek", "relic"};  // by TrackMode

struct RaceTables {
    std::map<std::string, RacedTrack, std::less<>> tracks;
    std::vector<PlanRace> races;
    std::set<std::string, std::less<>> entries;                              // that a pad or an encounter leads to
    CheckTable checks;                                                       // all that the plan has to list
    std::map<i64, const Json*> planned;                                      // all that it does list
    std::map<std::string, std::vector<const Json*>, std::less<>> plannedOf;  // the same by their owner

    std::set<i32> retailIds, customSlots, namedBlocks, poolCups, gemCups;
    std::optional<bool> hasShortCups;  // legs of three laps and more: all cups of a plan shorten them, or none does
    std::set<i64> letterItems;
    std::map<i64, BoxSpot> boxSpots;                 // by location
    bool hasOpenPad = false;                         // one that asks for no keys
    std::array<i32, 3> tierChecks{};                 // relic races that check a tier
    std::vector<std::string> encounterRequirements;  // ids, in the order of the encounters
};
