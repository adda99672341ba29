// Lets the player pick a patch file, while the menus keep running.
#pragma once
#include <string>

enum class PatchPick { Idle, Waiting, Picked, Nothing, NoDialog };  // the last three are returned once
void PatchPicker_Start();
PatchPick PatchPicker_Poll(std::string& path);
void PatchPicker_Cancel();  // the result isn't needed any more, and a late one is ignored
