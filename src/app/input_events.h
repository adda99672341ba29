// Handles the events that SDL reports.
#pragma once
#include "game/asks/every_frame.h"

#include <string>

enum class DroppedFile { None, Accepted, Refused };
struct FileDrop {
    std::string path;
    DroppedFile state;
};
extern FileDrop g_fileDrop;  // last file dropped on the window. Accepted: the file has the name of a patch, and `path` leads to the file
void Input_HandleDroppedFile(const char* path);
