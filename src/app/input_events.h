// What the window and the devices tell, and the keys that work everywhere.
#pragma once
#include "game/asks/every_frame.h"

#include <string>

enum class DroppedFile { None, Accepted, Refused };
struct FileDrop {
    std::string path;
    DroppedFile state;
};
extern FileDrop g_fileDrop;  // who uses it sets the state back
void Input_HandleDroppedFile(const char* path);
