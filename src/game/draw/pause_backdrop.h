// Draws the background of the pause menu: a grey picture of the scene at the moment of the pause.
#pragma once

struct GameState;

// call in each frame before the menus draw: shows the frozen picture during a pause, and afterwards puts back what that picture had replaced
void Game_DrawPauseBackdrop(GameState& game);
bool PauseBackdrop_IsBeingDrawn();                 // true: this frame becomes the frozen picture, so the HUD is drawn although the game is paused
void PauseBackdrop_RestoreState(GameState& game);  // restores the state and render flags from before the pause; call when a pause ends or a level starts
void PauseBackdrop_Drop(GameState& game);          // call when a level is loaded; puts back the textures that the picture replaced
