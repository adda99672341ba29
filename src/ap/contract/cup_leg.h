// Looks up the track of a cup's leg in the plan. A wrong record of the track throws a Refusal.
#pragma once
#include "ap/contract/plan_package.h"
#include "ap/contract/plan_records.h"
#include <span>

struct PlanCupLeg;
struct RoomTitles;

struct CupLegContext {
    const RecordIndex& tracks;
    std::span<const PlanPackage> packages;
    RoomTitles& titles;
};
// Checks the plan's record of the track, and returns a leg on this track. The leg's id and its checks for laps, Quenna and podium are still missing.
PlanCupLeg CupLeg_Resolve(const CupLegContext& context, std::string_view trackId);
