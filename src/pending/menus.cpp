// No menu opens and no HUD is shown yet.
#include "game/draw/hud_frame.h"
#include "game/engine/game_menu.h"

void Hud_DrawFrame(GameState&) {}
void GameMenu_ReadPads() {}
void GameMenu_RunActive() {}
