// Looks up checks and pickups in the plan that is played. The answers are null or empty while no plan is bound to the room.
#pragma once
#include "ap/contract/content_plan.h"
#include <span>

// `pad`: the pad's number in the hubs; for a garage 1000 + the garage's number.
std::span<const i64> ContentPlan_GetLocationList(i64 pad);          // locations that can be checked from this pad, ascending; also those already checked
std::span<const i64> ContentPlan_GetRaceChecks(i64 pad, i32 mode);  // only those of one race on the pad's own track; mode: TrackMode

const PlanPickups* ContentPlan_FindTrackByKey(std::string_view trackId);  // which crates and fruit of a track are checks; null: the seed has no record of them
// which crates and fruit are checks on the track of a boss race; null: the seed has no record of them, or the boss is met in a cup
const PlanPickups* ContentPlan_FindTrackByIndex(i32 encounter);
