// Small questions of the game about the plan that it plays. Nothing, 0 or false while no plan is bound to the room.
#pragma once
#include "ap/contract/content_plan.h"
#include <span>

// Pads go by their number in the hubs, garages by 1000 and their own.
std::span<const i64> ContentPlan_GetLocationList(i64 pad);          // checks that are earned from there, ascending
std::span<const i64> ContentPlan_GetRaceChecks(i64 pad, i32 mode);  // those of one race on its own track, by TrackMode

const PlanPickups* ContentPlan_FindTrackByKey(std::string_view trackId);  // what of a track's crates and fruit is a check
const PlanPickups* ContentPlan_FindTrackByIndex(i32 encounter);           // the same for the track of a boss race
