// The goal of the seed, and the credits after it.
#pragma once
#include "core/types.h"

inline constexpr u32 ApGoal_ZyroxBeaten = 1 << 4, ApGoal_FinalBeaten = 1 << 6;  // bits of `ApSession_GetBossWonBits`

void ApGoal_OnBossWon();                        // for Zyrox call `ApGoal_OnFinalWin`
void ApGoal_OnFinalWin(bool isFinalChallenge);  // call when Zyrox is beaten, in the Final Challenge or in his first race
void ApGoal_Evaluate();                         // informs the room and the player if the goal has been reached
bool ApGoal_IsReached();
