// Shadows of karts on the ground.
#pragma once

struct GameState;

void Kart_DrawShadows(GameState& game);
