// The game's main loop, which starts the game, loads levels and runs frames.
#pragma once

int Game_MainLoop();  // returns after a recorded run has been played, or if recording or playing fails

// For callers that run the main loop themselves, pass by pass.
void Game_Start();
bool Game_RunPass();  // false: the program has to end
