// The podium: after a won race the hub begins with the winners on their steps and the prize.
#pragma once
#include "core/types.h"

// The hub hands over the prize. Returns the next level: the hub, or the level that follows the last race of all.
i32 Podium_LevelAfterWin(i32 prizeModel, i32 hub);

void Cutscene_StartPodium();  // call when the hub has begun and GameState::sceneWord is the prize
void Podium_End();            // called by Scene_End: the player gets the kart back, and the prize flies to its counter
i32 Podium_Ending();          // level to which the last prize leads, -1 for all others
