// Lets the player pick a patch in the desktop's file dialog.
#pragma once
#include <string>

// Nothing: no file was picked, or its path is too long. NoDialog: the dialog couldn't be shown.
enum class PatchPick { Idle, Waiting, Picked, Nothing, NoDialog };
void PatchPicker_Start();
PatchPick PatchPicker_Poll(std::string& path);
void PatchPicker_Cancel();  // the dialog stays open, but its result is ignored
