// What the window and the devices tell, and the keys that work everywhere.
#pragma once
#include <string>

void Input_PumpEvents();  // once a vertical blank; ends the program when the player closes the window

int Input_LastKey();       // scancode of the key pressed last, 0 after it was let go; left Shift and Ctrl stand for both
int Input_TakeTypedKey();  // the same keys in their order, each once; 0 when there is none

enum class DroppedFile { None, Accepted, Refused };
struct FileDrop {
    std::string path;
    DroppedFile state;
};
extern FileDrop g_fileDrop;  // who uses it sets the state back
void Input_HandleDroppedFile(const char* path);
