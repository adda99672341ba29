// No HUD is shown yet.
#include "game/draw/hud_frame.h"

void Hud_DrawFrame(GameState&) {}
