// Makes a single player's exhaust flames blue while the kart has boost reserves: at the highest fire level or, if an option is on, at any.
#pragma once

struct GameState;

void ExhaustPalette_Update(const GameState& game);  // call once a frame; recolours the flames in video memory whenever they have to change
