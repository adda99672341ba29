// Finds the track of one race of a cup in the seed's plan.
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
// Throws a Refusal if the track's record is wrong. The returned leg isn't complete: its `legId`, for example, is still missing.
PlanCupLeg CupLeg_Resolve(const CupLegContext& context, std::string_view trackId);
