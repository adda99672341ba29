// Makes exhaust flames blue in races of a single player: at the highest fire level or, if an option is on, as long as the kart has boost reserves.
#pragma once

struct GameState;

void ExhaustPalette_Update(const GameState& game);  // call once a frame; recolours the flames in video memory whenever they have to change
