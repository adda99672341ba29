// Items that the player has received from the multiworld.
#pragma once
#include "core/types.h"
#include <array>

i32 ApItems_Count(i64 item);
i32 ApItems_CountForLogic(i64 item);  // progression items, without those that the player had from the start
inline constexpr int ItemColours = 5;
std::array<i32, ItemColours> ApItems_Tokens();  // by colour: red, green, blue, yellow, purple
std::array<i32, ItemColours> ApItems_Gems();
i32 ApItems_CountRelics(i32 tier);  // tier: 0 sapphire, 1 gold, 2 platinum, -1 all together
i32 ApItems_CountKeys();
i32 ApItems_KeysHeld();  // without a seed: the keys that the player has won
i32 ApItems_CountTrophies();

// `sapphiresWon` counts only without a seed.
bool ApItems_HasFinalRelics(i32 sapphiresWon);

bool ApItems_AreComplete();   // true: all items that the room had at the start of the connection are counted
u32 ApItems_GetGeneration();  // changes when the received items may have changed
