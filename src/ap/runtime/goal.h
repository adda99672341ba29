// The goal of the seed, and the credits after it.
#pragma once
#include "core/types.h"

inline constexpr u32 ApGoal_ZyroxBeaten = 1 << 4, ApGoal_FinalBeaten = 1 << 6;  // bits of `ApSession_GetBossWonBits`

void ApGoal_OnBossWon();                        // for a win in one of Zyrox's races call `ApGoal_OnFinalWin`
void ApGoal_OnFinalWin(bool isFinalChallenge);  // call when one of Zyrox's races is won: the Final Challenge or the first race
void ApGoal_Evaluate();                         // if the goal has been reached, informs the room, and the player if that is news
bool ApGoal_IsReached();
