// The game itself, from its boot to the player's leave.
#pragma once

int Game_MainLoop();  // returns only when a recording asks the program to end

// The same in single passes.
void Game_Start();
bool Game_RunPass();  // a frame at most; false ends the program
