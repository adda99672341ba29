// The game's main loop. Its passes start the program, load levels and run frames.
#pragma once

int Game_MainLoop();  // returns only after a recorded run has been played, or if recording or playing fails

// For callers that run the main loop themselves, pass by pass.
void Game_Start();
bool Game_RunPass();  // runs at most one frame; false: the program has to end
