// The frozen picture behind the pause menu.
#pragma once

struct GameState;

void Game_DrawPauseBackdrop(GameState& game);      // before all else of a frame; its picture is drawn by then
bool PauseBackdrop_IsBeingDrawn();                 // what is drawn now becomes it: without menus and passing words
void PauseBackdrop_RestoreState(GameState& game);  // the flags from before the pause, when a level starts during it
void PauseBackdrop_Drop(GameState& game);          // at once, textures included, when another level is loaded during it
