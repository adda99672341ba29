// The background of the pause menu: a grey picture of the scene.
#pragma once

struct GameState;

// Call in each frame before the menus draw.
void Game_DrawPauseBackdrop(GameState& game);
bool PauseBackdrop_IsBeingDrawn();                 // true: this frame becomes the frozen picture
void PauseBackdrop_RestoreState(GameState& game);  // call when a pause ends or a level starts
void PauseBackdrop_Drop(GameState& game);          // call when a level is loaded; puts back the textures that the picture replaced
