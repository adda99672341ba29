// Accepts or refuses a seed, and binds its plan to the joined room.
#pragma once
#include "core/types.h"
#include <nlohmann/json_fwd.hpp>
#include <span>

using Json = nlohmann::json;

void ContentPlan_Clear();                         // forgets the plan and its room, but keeps the seed's options and logic
void ContentPlan_RefuseSeed(const char* reason);  // refuses the seed and logs the reason; null or empty: a general reason

// Reads how many laps Malgrim Vortex has on a pad of its own and in a Relic Race, and removes both counts from the track's record. -1: the record lacks the
// count.
void ContentPlan_ReadVortexLaps(Json& track, i32& standaloneLaps, i32& relicLaps);

// Ties the plan to the joined room, whose `locations` must be exactly those of the plan. Returns 1, or refuses the seed and returns 0 if the room doesn't fit.
int BindRoomToPlan(const char* seedName, i32 team, i32 slot, std::span<const i64> locations);
// Both functions return 0 while no plan is bound.
u64 ContentPlan_GetBindingGeneration();  // changes when a room is left or another is bound, but not when a lost connection comes back
u64 ContentPlan_GetRoomIdentityHash();   // hash of seed, team, slot and plan; saved states of an adventure name their room by this value
