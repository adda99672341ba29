// The frozen picture behind the pause menu.
#pragma once

struct GameState;

void Game_DrawPauseBackdrop(GameState& game);      // call before anything else of the frame is drawn; for a new pause, after drawing the picture to freeze
bool PauseBackdrop_IsBeingDrawn();                 // true: the present frame becomes the frozen picture, so menus and short messages are left out
void PauseBackdrop_RestoreState(GameState& game);  // restores the flags from before the pause, when the pause ends or a level starts during it
void PauseBackdrop_Drop(GameState& game);          // drops the picture with its textures immediately, if another level is loaded during a pause
