// Velmira Heights, a track of the community with a catalogue of spots for item boxes. Some spots are on ledges that need boosts or the Mask.
#pragma once
#include "ap/contract/content_plan.h"
#include <set>

struct VelmiraSpots {
    bool isVelmira = false;
    bool hasMaskAlternative = false;  // the ledges can also be reached with the Mask
};
VelmiraSpots Velmira_CheckSpots(const ContentPlan& plan, const PlanPad& pad, const PlanBoxSpotSet& spots);
constexpr bool Velmira_IsLedge(i32 spot) { return (spot >= 32 && spot <= 35) || (spot >= 38 && spot <= 46); }

// Numbers of the spots that can hold a box on a version of the track. `level`: digest of its level file; `earlierLevel`: digest of an earlier version whose
// rulings the seed uses, null: none; `isNewestCatalogue`: the seed uses the newest list of spots; `hasLedges`: spots on ledges count, too.
std::set<i32> ContentPlan_GetVelmiraBoxSpots(std::string_view level, const std::string* earlierLevel, bool isNewestCatalogue, bool hasLedges);
