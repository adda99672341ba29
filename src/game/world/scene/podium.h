// The podium in a hub, after a race with a new prize.
#pragma once
#include "core/types.h"

// Returns the next level: the hub, or the ending if the last boss's podium is skipped.
i32 Podium_LevelAfterWin(i32 prizeModel, i32 hub);

void Cutscene_StartPodium();  // call when a hub begins while GameState::sceneWord, the model of the prize, isn't 0
void Podium_End();
i32 Podium_Ending();  // level of the ending, -1: the podium isn't that of the last boss
