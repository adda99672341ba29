// The podium: after a race with a new prize, the hub begins with the winners on their steps, unless an option skips the podium.
#pragma once
#include "core/types.h"

// Chooses the winners and the prize for the podium. Returns the next level: the hub, or the ending if an option skips the podium of the last boss.
i32 Podium_LevelAfterWin(i32 prizeModel, i32 hub);

void Cutscene_StartPodium();  // call when a hub begins while GameState::sceneWord, the model of the prize, isn't 0
void Podium_End();            // called by Scene_End: the hub's display and music return, and the prize leaves the podium
i32 Podium_Ending();          // level of the ending after the last boss's podium, -1 after any other
