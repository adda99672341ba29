// Writes a row for each frame with numbers of player one's kart and camera, so that developers can compare two runs or draw curves.
#pragma once

struct Driver;
struct GameState;

// driver: null if player one isn't racing; the frame gets a row all the same
void DevTrace_WriteRow(int frame, int raceMs, const GameState& game, const Driver* driver);
