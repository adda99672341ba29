// The player picks a patch file, while the menus go on.
#pragma once
#include <string>

enum class PatchPick { Idle, Waiting, Picked, Nothing, NoDialog };  // the last three are answered once
void PatchPicker_Start();
PatchPick PatchPicker_Poll(std::string& path);
void PatchPicker_Cancel();  // nobody waits any more: an answer that still comes is not heard
