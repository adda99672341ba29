// What the player has received from the multiworld; trophies, keys and their like go on to received_rewards.cpp. The room tells all of it again after
// every new connection. It is counted anew then, and until that is done the player holds what he held before.
#pragma once
#include "core/types.h"
#include <array>

i32 ApItems_Count(i64 item);
i32 ApItems_CountForLogic(i64 item);  // as the seed's logic does: progress alone, without what the player began with
inline constexpr int ItemColours = 5;
std::array<i32, ItemColours> ApItems_Tokens();  // by colour
std::array<i32, ItemColours> ApItems_Gems();
i32 ApItems_CountRelics(i32 tier);  // -1 of all tiers
i32 ApItems_CountKeys();
i32 ApItems_KeysHeld();  // without a seed those that the player has won
i32 ApItems_CountTrophies();

// Enough relics for the Final Challenge; without a seed the game's own are counted.
bool ApItems_HasFinalRelics(i32 sapphiresWon);

bool ApItems_AreComplete();   // all that the room had when it was joined has been counted
u32 ApItems_GetGeneration();  // another number: one of the answers above may have changed
