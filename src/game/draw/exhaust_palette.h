// Blue fire: the flames at the exhausts change their colours while the first player has the highest speed.
#pragma once

struct GameState;

void ExhaustPalette_Update(const GameState& game);  // once a frame
