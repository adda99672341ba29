// How a seed is taken or refused, and how its plan is tied to the room that the player has joined.
#pragma once
#include "core/types.h"
#include <nlohmann/json_fwd.hpp>
#include <span>

using Json = nlohmann::json;

void ContentPlan_Clear();                         // the plan only: refusal and options stay
void ContentPlan_RefuseSeed(const char* reason);  // null or empty: "seed refused at admission"

// Takes the venue's two lap counts out of its track record; -1 where it has none.
void ContentPlan_ReadVortexLaps(Json& track, i32& standaloneLaps, i32& relicLaps);

// 1 when the room has exactly the plan's locations. Else the seed is refused.
int BindRoomToPlan(const char* seedName, i32 team, i32 slot, std::span<const i64> locations);
// What tells one room from another; 0 while no plan is bound.
u64 ContentPlan_GetBindingGeneration();  // another one also after the same room was left and joined again
u64 ContentPlan_GetRoomIdentityHash();   // of seed, team, slot and plan: the same again
