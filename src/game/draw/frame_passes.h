// Draws a frame: all drawing passes in their order.
#pragma once

struct GameState;

void Game_BeginPicture(GameState& game);  // sets the views, moves the level's textures, and draws the backdrop of a pause
void Game_RenderFrame(GameState& game);   // draws everything else and sends the frame to the GPU
