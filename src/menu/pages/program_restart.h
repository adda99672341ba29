// Ends the program and starts it again, from a menu.
#pragma once

bool Restart_IsThroughSteam();  // true: the program was started through Steam, so only the player can start it again
// start: starts the program anew; if that fails, the function returns. log: written to the log before the old program ends.
void Restart_Program(bool (*start)(), const char* log);
