// The tracks that cups are driven on.
#pragma once
#include "ap/contract/plan_package.h"
#include "ap/contract/plan_records.h"
#include <set>
#include <span>

struct PlanCupLeg;
struct RoomTitles;

struct CupLegContext {
    const RecordIndex& tracks;
    std::span<const PlanPackage> packages;
    const std::set<std::string, std::less<>>& withoutLocation;  // tracks whose single legs are no checks
    RoomTitles& titles;
};
// The track of a leg, held against what the program and the packages say about it; the leg's own members stay empty.
PlanCupLeg CupLeg_Resolve(const CupLegContext& context, std::string_view trackId);
