// Lets the player pick a patch in the desktop's file dialog, while the menus keep running.
#pragma once
#include <string>

// Nothing: no file was picked, or its path is too long. NoDialog: the dialog couldn't be shown. Picked, Nothing and NoDialog are returned only once.
enum class PatchPick { Idle, Waiting, Picked, Nothing, NoDialog };
void PatchPicker_Start();
PatchPick PatchPicker_Poll(std::string& path);
void PatchPicker_Cancel();  // ignores whatever the player picks in the dialog from now on; the dialog itself stays open
