// Writes a row of numbers for each frame, to compare two runs or to draw curves.
#pragma once

struct Driver;
struct GameState;

// driver: null if player one isn't racing; the frame gets a row all the same
void DevTrace_WriteRow(int frame, int raceMs, const GameState& game, const Driver* driver);
