// Restarts the program from a menu.
#pragma once

bool Restart_IsThroughSteam();  // true: the player has to restart the program through Steam
// If `start` returns false, this program goes on.
void Restart_Program(bool (*start)(), const char* log);
