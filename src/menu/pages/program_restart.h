// Ends the program and starts it again, from a menu.
#pragma once

bool Restart_IsThroughSteam();                           // true: the program was started through Steam, so only the player can start it again
void Restart_Program(bool (*start)(), const char* log);  // returns only if `start` has failed; log: text for the log before the end
