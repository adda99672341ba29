#include "game/draw/kart_shadows.h"

void Kart_DrawShadows(GameState&) {}
