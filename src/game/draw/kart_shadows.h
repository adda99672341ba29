// Draws a shadow on the ground below each kart. The higher the kart, the smaller the shadow.
#pragma once

struct GameState;

void Kart_DrawShadows(GameState& game);
