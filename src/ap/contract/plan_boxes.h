// Where a seed places its item boxes, and which of a track's own crates give way to them.
#pragma once
#include "ap/contract/plan_json.h"
#include <array>
#include <map>
#include <vector>

struct PlanBoxSpotSet {
    i32 pool = 0;             // spots in the track's spot file
    std::vector<i32> picked;  // from 1, ascending
    std::string levPin;       // digest of the custom track's level file; empty for a track of the disc
    std::string spotFilePin;
    bool claimed = false;       // a pad's track uses it
    bool fifteenPicks = false;  // fifteen spots although the seed asks for more boxes
};
struct PlanSeatSpotSet {
    std::vector<i32> picked;  // 1 to 15, ascending
};
struct PlanCrateExclusion {
    std::string levPin;
    std::vector<i32> ordinals;                  // of the crates in the level, from 1, ascending
    std::vector<std::array<i16, 3>> positions;  // one for each; zero when carried
    bool carried = false;                       // the places are those of the track's own crates
    bool claimed = false;
};

struct PlanItemBoxes {
    static constexpr i32 UsualCount = 15;
    bool enabled = false;
    i32 shortcutKnowledge = 0;
    i32 count = 0;                                                // boxes of a track
    std::map<std::string, PlanBoxSpotSet, std::less<>> spotSets;  // all by track id
    std::map<std::string, PlanSeatSpotSet, std::less<>> seatSpots;
    std::map<std::string, PlanCrateExclusion, std::less<>> exclusions;
};
void ContentPlan_ReadItemBoxes(const Json& section, PlanItemBoxes& boxes);
