// The movie of the disc, on the whole screen. Afterwards the player is where he came from, also when there is none.
#pragma once

struct GameMenu;

void MovieScreen_Open();
void MovieScreen_Run(GameMenu* menu);  // each frame
