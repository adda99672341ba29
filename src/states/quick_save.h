// Quick saves, quick loads and captures of a frame.
#pragma once
#include "core/dev_tools.h"
#include "game/asks/recording.h"

// false: an earlier request of the same kind is still waiting
bool QuickState_RequestSave();
bool QuickState_RequestLoad();
void QuickState_Finish();         // for the program's end: waits for the current save, and drops a requested one
void Capture_RequestQuickSave();  // for developers: captures a frame into a new folder: its picture, a quick state and other files
