// The game's start, and its work at every vertical blank.
#pragma once
#include "core/types.h"

void GameGlobals_Init(i32 playerIndex);
void Game_Boot();
void Game_OnVerticalBlank();
