// The menu over a paused race or hub.
#pragma once

struct GameMenu;

GameMenu* PauseMenu_SelectForMode();  // builds the menu for the current mode
void Pause_Close();                   // closes the menu and ends the pause
