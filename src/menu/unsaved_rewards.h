// Rewards won since the adventure was last saved.
#pragma once

struct GameState;

bool Adventure_HasUnsavedRewards(const GameState& game);
void Adventure_KeepAtEnd();  // call when the window is closed or the program restarts
