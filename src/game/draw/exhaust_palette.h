// Blue fire: the flames at the exhausts change their colour while a single player has the highest fire level, or, by an option, any boost.
#pragma once

struct GameState;

void ExhaustPalette_Update(const GameState& game);  // once a frame
