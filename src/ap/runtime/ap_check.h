// Rewards of the game as checks of the multiworld.
#pragma once
#include "core/types.h"

void ApCheck_TryUnlockRewardBit(i32 bit);  // RewardBit that the player has just won
bool ApCheck_IsRewardOpen(i32 bit);        // false once the seed's location behind it is checked; without a seed always true
