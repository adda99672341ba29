// Where a seed places its item boxes, and which crates they must not replace.
#pragma once
#include "ap/contract/plan_json.h"
#include <array>
#include <map>
#include <vector>

struct PlanBoxSpotSet {
    i32 pool = 0;             // number of spots on the track from which the seed could pick
    std::vector<i32> picked;  // spot numbers from 1, ascending
    std::string levPin;       // digest of the custom track's level file; empty for a track of the disc
    std::string spotFilePin;
    bool claimed = false;       // becomes true when a pad with this track is read; spots for a track without a pad are refused
    bool fifteenPicks = false;  // only fifteen spots are picked, although the seed wants more boxes and the track has more spots
};
struct PlanSeatSpotSet {
    std::vector<i32> picked;  // numbers of the boxes that don't stand at a crate's place: 1 to 15, ascending
};
struct PlanCrateExclusion {
    std::string levPin;
    std::vector<i32> ordinals;                  // numbers of weapon crates that boxes must not replace, from 1, ascending
    std::vector<std::array<i16, 3>> positions;  // by index in `ordinals`; zeros when `carried` is set
    bool carried = false;                       // the exclusions were made with an earlier level of the track, so the seed gives only the ordinals
    bool claimed = false;
};

struct PlanItemBoxes {
    static constexpr i32 UsualCount = 15;
    bool enabled = false;
    i32 shortcutKnowledge = 0;
    i32 count = 0;                                                // item boxes that each track should have; some tracks have fewer
    std::map<std::string, PlanBoxSpotSet, std::less<>> spotSets;  // the three maps are by track id
    std::map<std::string, PlanSeatSpotSet, std::less<>> seatSpots;
    std::map<std::string, PlanCrateExclusion, std::less<>> exclusions;
};
void ContentPlan_ReadItemBoxes(const Json& section, PlanItemBoxes& boxes);
