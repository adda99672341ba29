// Crates and fruit of the tracks as checks: which of them a seed may use, and which it picked.
#pragma once
#include "ap/contract/level_pins.h"
#include "ap/contract/location_catalogue.h"
#include "ap/contract/plan_settings.h"

struct PlanPad;

struct SanityContext {
    const Json& plan;
    const PlanCapability& capability;
    const TrackRulings& rulings;
    std::span<const PlanPackage> packages;
};
void ValidateSanityCatalogue(const SanityContext& context, CheckTable& checks);

std::array<i32, 3> Sanity_FilledCounts(const PlanPackage& package);  // pickups that the package's fill adds to the level

// How many pickups of each family the seed's rulings leave on a track; null without a limit.
const std::array<int, 3>* ContentPlan_GetSanityCounts(const TrackRulings& rulings, const PlanPackage& package);
// The level under which the exclusions of the package's crates stand; empty when there are none.
std::string ContentPlan_ReviewedExclusionKey(const TrackRulings& rulings, const PlanPackage& package);
