// Draws a frame: all drawing passes in their order.
#pragma once

struct GameState;

void Game_BeginPicture(GameState& game);  // call before the menus draw
void Game_RenderFrame(GameState& game);   // call after the menus have drawn
