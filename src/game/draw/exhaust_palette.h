// Blue fire: the flames at the exhausts change their colour while the first player has the highest fire level.
#pragma once

struct GameState;

void ExhaustPalette_Update(const GameState& game);  // once a frame
