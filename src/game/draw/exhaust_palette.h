// Makes the flames at the exhausts blue: with one player, while the kart boosts at the highest fire level, or, by an option, has any boost reserve.
#pragma once

struct GameState;

void ExhaustPalette_Update(const GameState& game);  // once a frame
