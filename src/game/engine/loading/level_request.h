// A change of level. Everybody who wants another level asks here; the main loop carries it out once the screen is covered.
#pragma once
#include "core/types.h"

void ApLevel_RequestLoad(i32 level);

void ApLevel_ApplyModeChange(i32 level);  // of the main loop: the request becomes the level that is loaded next
void Level_SetCurrent(i32 level);
void Game_ApplyPendingModes();
