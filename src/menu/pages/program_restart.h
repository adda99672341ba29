// The program ends and starts anew, from a menu.
#pragma once

bool Restart_IsThroughSteam();                           // only the player can start it again there
void Restart_Program(bool (*start)(), const char* log);  // comes back only when `start` could not; `log` is told before the end
