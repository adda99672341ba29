// Colour of the exhaust flames: blue or the usual one.
#pragma once

struct GameState;

void ExhaustPalette_Update(const GameState& game);  // call once a frame
