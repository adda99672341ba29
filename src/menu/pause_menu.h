// The menu over a race or a hub that stands still.
#pragma once

struct GameMenu;

GameMenu* PauseMenu_SelectForMode();  // built for the mode that runs
void Pause_Close();                   // and the race goes on
