// Whether the player has reached the goal of the seed, and the way to the credits afterwards.
#pragma once

void ApGoal_OnBossWon();                        // the boss of a hub's garage was beaten
void ApGoal_OnFinalWin(bool isFinalChallenge);  // false: Zyrox's first race was won
void ApGoal_Evaluate();                         // informs room and player as soon as the goal is reached
bool ApGoal_IsReached();
