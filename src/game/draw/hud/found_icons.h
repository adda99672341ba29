// Models of what a race gives: letters, crystals and the prize.
#pragma once
#include "core/types.h"

struct GameState;

void FoundIcons_Birth(const GameState& game);  // call when a race begins; creates the models, which stay hidden until something is taken or won

void RewardIcon_Show(const GameState& game, i32 x, i32 y);  // shows the first player's prize until the player leaves the results, or until `RewardIcon_Hide`
void RewardIcon_Hide();
