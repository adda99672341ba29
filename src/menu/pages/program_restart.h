// Ends the program and starts it again, from a menu.
#pragma once

bool Restart_IsThroughSteam();  // true: the program was started through Steam, so only the player can start it again
// start: starts the new program; if it returns false, this program goes on. log: text that is written to the log before this program ends.
void Restart_Program(bool (*start)(), const char* log);
