// Blue fire: the flames at the exhausts turn blue while a single player has the highest fire level, or, by an option, any reserve of boost.
#pragma once

struct GameState;

void ExhaustPalette_Update(const GameState& game);  // once a frame
