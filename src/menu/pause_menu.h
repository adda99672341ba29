// The menu over a paused race or hub.
#pragma once

struct GameMenu;

GameMenu* PauseMenu_SelectForMode();  // builds the menu with the rows for the present race or hub, but doesn't open it
void Pause_Close();                   // closes the menu and ends the pause
