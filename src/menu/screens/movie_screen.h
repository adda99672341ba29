// Plays the scrapbook's film on the whole screen.
#pragma once

struct GameMenu;

void MovieScreen_Open();
void MovieScreen_Run(GameMenu* menu);  // callback of the menu that `MovieScreen_Open` opens; runs once a frame
