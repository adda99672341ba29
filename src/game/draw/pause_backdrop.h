// The background of the pause menu: a grey picture of the scene.
#pragma once

struct GameState;

bool PauseBackdrop_IsBeingDrawn();                 // true: this frame becomes the frozen picture
void PauseBackdrop_Capture(GameState& game);       // call before the menus, whose own models stay visible
void Game_DrawPauseBackdrop(GameState& game);      // call after the menus, since a menu that closes also ends the pause
void PauseBackdrop_RestoreState(GameState& game);  // call when a pause ends or a level starts
void PauseBackdrop_Drop(GameState& game);          // call when a level is loaded; puts back the textures that the picture replaced
