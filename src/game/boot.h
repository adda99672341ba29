// Starts the game, up to its first level.
#pragma once
#include "core/types.h"

void GameGlobals_Init(i32 playerIndex);
void Game_Boot();
void Game_OnVerticalBlank();
