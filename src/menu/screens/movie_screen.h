// Plays the disc's movie on the whole screen. Afterwards the player is back where the movie was started, also if there is none.
#pragma once

struct GameMenu;

void MovieScreen_Open();
void MovieScreen_Run(GameMenu* menu);  // call each frame
