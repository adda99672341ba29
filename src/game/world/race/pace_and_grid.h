// Sets, by difficulty, how far computer karts stay ahead of the player or behind, and gives each kart its place on the grid.
#pragma once

struct GameState;

void Race_SetupPaceAndGrid(GameState& game);
