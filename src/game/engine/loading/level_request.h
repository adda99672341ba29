// Requests for another level, which the main loop carries out once the screen is covered.
#pragma once
#include "core/types.h"

void ApLevel_RequestLoad(i32 level);

void ApLevel_ApplyModeChange(i32 level);  // called by the main loop when a requested change of level begins
void Level_SetCurrent(i32 level);
void Game_ApplyPendingModes();
