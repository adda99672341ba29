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
// Checks the track of a leg against the program's tables and the packages. The caller adds the leg's id and its checks for laps, Quenna and podium.
PlanCupLeg CupLeg_Resolve(const CupLegContext& context, std::string_view trackId);
