// The models of what a race has given: letters and crystals fly from the track to their counters, and what was won turns over the results.
#pragma once
#include "core/types.h"

struct GameState;

void FoundIcons_Birth(const GameState& game);  // once a race; all wait out of sight

void RewardIcon_Show(const GameState& game, i32 x, i32 y);  // what the first player has won, until it is hidden
void RewardIcon_Hide();
