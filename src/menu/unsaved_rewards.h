// Rewards that an adventure has won since its last save, and that would be lost.
#pragma once

struct GameState;

bool Adventure_HasUnsavedRewards(const GameState& game);
void Adventure_KeepAtEnd();  // for a closed window: saves the rewards without a question, unless a room keeps them
