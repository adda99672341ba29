// Chooses the difficulty of computer karts, and the order on the grid.
#pragma once

struct GameState;

void Race_SetupPaceAndGrid(GameState& game);
