// Two small records of a seed: extra checks of tracks, and whether boosts and stats are items.
#pragma once
#include "core/types.h"
#include <nlohmann/json_fwd.hpp>
#include <set>
#include <string>

using Json = nlohmann::json;

struct PlanTrackChecks {
    u32 podiumRungs = 0;  // podium checks that the seed has; one bit for each row of PodiumRungs
    i32 lettersanity = 0, lettersPerTrack = 0;
    i32 quennaMode = 0;  // checks for ten Quenna in a race. 0: none; 1: a single check for all tracks; 2: tracks have checks of their own
    bool relicPerfect = false;
};
PlanTrackChecks ValidateTrackChecks(const Json& trackChecks);

struct PlanCapability {
    bool present = false;
    // boostMode and statsMode: 0 off, 1 all racers share the items, 2 each racer has items of its own
    i32 boostMode = 0, statsMode = 0, logicDifficulty = 0, shortcutKnowledge = 0;
    bool boostBlueFire = false;
    std::set<std::string, std::less<>> finishFloors, finishFree;  // tracks whose finish needs the full boost (finishFloors) or no boost (finishFree)
};
PlanCapability ValidateCapability(const Json& capability);
