// The desktop's dialog for files that are imported. One at a time.
#pragma once
#include <string>

bool Solo_PickFile(bool isRoom);    // else a player's YAML; false while another one is open
bool Solo_HasPickEnded();           // the player has answered
bool Solo_HasPickFailed();          // the desktop has no such dialog
std::string Solo_TakePickedFile();  // empty: he chose none
