// The desktop's dialog for choosing a file to import for Play Solo.
#pragma once
#include <string>

bool Solo_PickFile(bool isRoom);    // `isRoom`: asks for a room file, not for a player's YAML. Returns false while the last dialog is still open
bool Solo_HasPickEnded();           // also true if the dialog could not be shown
bool Solo_HasPickFailed();          // call before `Solo_TakePickedFile`, which forgets the failure
std::string Solo_TakePickedFile();  // empty: no file was chosen
