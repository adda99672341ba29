// The picture of one frame: all drawing passes in their order.
#pragma once

struct GameState;

void Game_BeginPicture(GameState& game);  // the views, and what stands behind the menus
void Game_RenderFrame(GameState& game);   // all the rest, and away with it
