// How hard the computer karts race, and who starts where.
#pragma once

struct GameState;

void Race_SetupPaceAndGrid(GameState& game);
