// Writes a row of numbers for each frame, to compare two runs or to draw curves.
#pragma once

struct Driver;
struct GameState;

void DevTrace_WriteRow(int frame, int raceMs, const GameState& game, const Driver* driver);  // driver: null for none
