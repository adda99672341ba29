// Draws a frame: all drawing passes in their order.
#pragma once

struct GameState;

void Game_BeginPicture(GameState& game);  // call before the menus draw: sets the views, animates the level's textures, and draws the background of a pause
void Game_RenderFrame(GameState& game);   // call after the menus have drawn: runs all drawing passes and sends the frame to the GPU
