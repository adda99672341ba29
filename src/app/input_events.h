// Handles what SDL reports: keys, dropped files, gamepads that are plugged in or out, and changes of the window.
#pragma once
#include "game/asks/every_frame.h"

#include <string>

enum class DroppedFile { None, Accepted, Refused };
struct FileDrop {
    std::string path;
    DroppedFile state;
};
extern FileDrop g_fileDrop;  // what became of the last file dropped on the window; `App_TakeDroppedPatch` sets the state back to None
void Input_HandleDroppedFile(const char* path);
