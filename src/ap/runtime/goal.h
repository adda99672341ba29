// Whether the player has reached what his seed asks for, and the way to the credits after it.
#pragma once

void ApGoal_OnBossWon();                        // of a hub
void ApGoal_OnFinalWin(bool isFinalChallenge);  // else Zyrox's first race
void ApGoal_Evaluate();                         // tells the room and the player, the first time that it is so
bool ApGoal_IsReached();
