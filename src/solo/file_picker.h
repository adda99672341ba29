// The desktop's dialog in which the player chooses a room or a YAML to import for Play Solo. Only one dialog can be open.
#pragma once
#include <string>

bool Solo_PickFile(bool isRoom);    // isRoom: a room file, else a player's YAML. Returns false while another dialog is open
bool Solo_HasPickEnded();           // the player has answered, or the dialog could not be shown
bool Solo_HasPickFailed();          // the dialog could not be shown; call before Solo_TakePickedFile, which forgets this
std::string Solo_TakePickedFile();  // call once after the dialog's end; empty: no file was chosen
