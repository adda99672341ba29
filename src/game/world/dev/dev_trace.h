// Writes numbers of player one's kart and camera for each frame, for developers.
#pragma once

struct Driver;
struct GameState;

// driver: player one's kart; may be null
void DevTrace_WriteRow(int frame, int raceMs, const GameState& game, const Driver* driver);
