// The screen that plays the scrapbook's film.
#pragma once

struct GameMenu;

void MovieScreen_Open();
void MovieScreen_Run(GameMenu* menu);  // callback of the menu that `MovieScreen_Open` opens; runs once a frame
