// Small questions of the game about the plan that it plays. Nothing, 0 or false while no plan is bound to the room.
#pragma once
#include "ap/contract/content_plan.h"
#include <span>

// Pads go by their number in the hubs, garages by 1000 and their own.
std::span<const i64> ContentPlan_GetLocationList(i64 pad);  // checks that are earned from there, ascending
// Those of them that are crates (kind 0), Quenna crates (1) or loose fruit (2). Counts them up to `most`; `out` may be null.
i32 ContentPlan_GetLinkedLocations(i64 pad, u32 kind, i64* out, i32 most);

i32 ContentPlan_GetLocationCount(i64 location);      // boosts that a check asks for, 1 to 3
bool ContentPlan_HasLocationPair(i64 location);      // a check that asks for a better kart
i32 ContentPlan_GetLocationCountB(i64 item);         // copies that the player has begun with
i32 ContentPlan_GetItemBalance(i32 held, i64 item);  // copies found since

const PlanPickups* ContentPlan_FindTrackByKey(std::string_view trackId);  // what of a track's crates and fruit is a check
const PlanPickups* ContentPlan_FindTrackByIndex(i32 encounter);           // the same for the track of a boss race

// How many unlocks of each racer were received, by RosterSlot. All racers are free where they are no items.
bool ContentPlan_IsCharacterAvailable(const PlanRacers& racers, std::span<const i32, 16> unlocks, i32 racer);
