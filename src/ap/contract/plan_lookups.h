// Short questions of the game about the plan that is played. Each returns null, 0, false or an empty list while no plan is bound to the room.
#pragma once
#include "ap/contract/content_plan.h"
#include <span>

// `pad`: the pad's number in the hubs; for a garage 1000 + the garage's number.
std::span<const i64> ContentPlan_GetLocationList(i64 pad);          // checks that can be earned from this pad, ascending
std::span<const i64> ContentPlan_GetRaceChecks(i64 pad, i32 mode);  // checks of one race on the pad's own track; mode: TrackMode

const PlanPickups* ContentPlan_FindTrackByKey(std::string_view trackId);  // which crates and fruit of a track are checks
const PlanPickups* ContentPlan_FindTrackByIndex(i32 encounter);           // which crates and fruit on the track of a boss race are checks
