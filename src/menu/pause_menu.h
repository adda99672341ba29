// The menu over a paused race or hub.
#pragma once

struct GameMenu;

GameMenu* PauseMenu_SelectForMode();  // doesn't open the menu
void Pause_Close();
