// The checkered flag that waves while a level loads.
#pragma once

struct GameState;

void LoadingFlag_Draw(const GameState& game);
