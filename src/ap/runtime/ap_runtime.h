// The multiworld's part in every frame of the game.
#pragma once

struct GameState;

void ApRuntime_Tick(GameState& game);
