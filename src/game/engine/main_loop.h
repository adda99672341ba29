// The game itself, from its boot to the player's leave.
#pragma once

void Game_MainLoop();
