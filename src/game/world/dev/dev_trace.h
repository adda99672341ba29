// Writes numbers of player one's kart and camera for each frame, for developers.
#pragma once

struct Driver;
struct GameState;

// driver: null if player one isn't racing
void DevTrace_WriteRow(int frame, int raceMs, const GameState& game, const Driver* driver);
