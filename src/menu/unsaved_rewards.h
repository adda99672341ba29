// What an adventure has won since it was saved last, which would be lost with it.
#pragma once

struct GameState;

bool Adventure_HasUnsavedRewards(const GameState& game);
void Adventure_KeepAtEnd();  // the window is closed: saves them unasked
