// The shadows under karts.
#pragma once

struct GameState;

void Kart_DrawShadows(GameState& game);
