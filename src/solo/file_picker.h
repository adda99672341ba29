// The desktop's dialog for choosing a file to import. Only one dialog can be open.
#pragma once
#include <string>

bool Solo_PickFile(bool isRoom);    // isRoom: a room file, else a player's YAML. Returns false while another dialog is open
bool Solo_HasPickEnded();           // the player has answered
bool Solo_HasPickFailed();          // the desktop has no such dialog
std::string Solo_TakePickedFile();  // empty: the player has cancelled the dialog
