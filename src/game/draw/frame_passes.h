// Draws a frame: all drawing passes in their order.
#pragma once

struct GameState;

void Game_BeginPicture(GameState& game);  // sets the views, and draws the frozen picture behind a pause
void Game_RenderFrame(GameState& game);   // draws everything else and sends the frame to the GPU
