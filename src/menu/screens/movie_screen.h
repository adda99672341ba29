// Plays the disc's movie on the whole screen, then loads the hub Prism Hollow in an adventure, otherwise the main menu.
#pragma once

struct GameMenu;

void MovieScreen_Open();
void MovieScreen_Run(GameMenu* menu);  // callback of the menu that MovieScreen_Open opens; runs once a frame
