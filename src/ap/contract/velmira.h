// Velmira Heights, a track of the community with a spot catalogue of its own: some of its boxes lie on ledges that only boosts reach, or the Mask.
#pragma once
#include "ap/contract/content_plan.h"
#include <set>

struct VelmiraSpots {
    bool isVelmira = false;
    bool hasMaskAlternative = false;  // its ledges can be reached with the Mask
};
VelmiraSpots Velmira_CheckSpots(const ContentPlan& plan, const PlanPad& pad, const PlanBoxSpotSet& spots);
constexpr bool Velmira_IsLedge(i32 spot) { return (spot >= 32 && spot <= 35) || (spot >= 38 && spot <= 46); }

// Spots that can hold a box on a build of the track. A room may have been made with an earlier build, whose digest then comes, too; "" when none fits.
std::set<i32> ContentPlan_GetVelmiraBoxSpots(std::string_view level, const std::string* earlierLevel, bool isNewestCatalogue, bool hasLedges);
