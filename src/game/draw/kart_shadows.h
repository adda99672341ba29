#pragma once

struct GameState;

void Kart_DrawShadows(GameState& game);
