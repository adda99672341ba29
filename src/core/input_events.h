// What the window and the devices tell.
#pragma once

void Input_PumpEvents();  // once a vertical blank; ends the program when the player closes the window
