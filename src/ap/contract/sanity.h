// Crates and fruit of the tracks as checks: which of them a seed may use, and which it has picked.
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

std::array<i32, 3> Sanity_FilledCounts(const PlanPackage& package);  // numbers of weapon crates, Quenna crates and loose fruit that the program adds

// How many weapon crates, Quenna crates and loose fruit the seed's rulings allow on a track. Null: the seed has no limits, or none is known for the track.
const std::array<int, 3>* ContentPlan_GetSanityCounts(const TrackRulings& rulings, const PlanPackage& package);
// Digest of the level whose excluded crates and fruit apply to the package; empty: none.
std::string ContentPlan_ReviewedExclusionKey(const TrackRulings& rulings, const PlanPackage& package);
