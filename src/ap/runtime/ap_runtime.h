// Runs the multiworld's features. Call once a frame.
#pragma once

struct GameState;

void ApRuntime_Tick(GameState& game);
