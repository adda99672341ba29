// The podium: after a won race the hub begins with the winners on their steps, and with the prize.
#pragma once
#include "core/types.h"

// What is won is handed over in the hub. Answers the level that comes next: the hub, or what follows the last race of all.
i32 Podium_LevelAfterWin(i32 prizeModel, i32 hub);

void Cutscene_StartPodium();  // the hub has begun and GameState::sceneWord is the prize
void Podium_End();            // of Scene_End: the player has his kart again, and the prize flies to its counter
i32 Podium_Ending();          // level that the last prize leads to, -1 for the others
