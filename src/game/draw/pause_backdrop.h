// The frozen picture behind the pause menu.
#pragma once

struct GameState;

void Game_DrawPauseBackdrop(GameState& game);      // draw first in a frame; the picture has to be ready
bool PauseBackdrop_IsBeingDrawn();                 // true: the present frame becomes the frozen picture, so menus and short messages are left out
void PauseBackdrop_RestoreState(GameState& game);  // restores the flags from before the pause, if a level starts during a pause
void PauseBackdrop_Drop(GameState& game);          // drops the picture with its textures immediately, if another level is loaded during a pause
