// Requests for a quick save, a quick load, or a capture of the next frame. Saving and loading happen between two frames.
#pragma once
#include "core/dev_tools.h"
#include "game/asks/recording.h"

// Both functions return false if an earlier request of the same kind is still waiting.
bool QuickState_RequestSave();
bool QuickState_RequestLoad();
void QuickState_Finish();         // for the program's end: waits until the current save is written; a requested save that has not begun is dropped
void Capture_RequestQuickSave();  // for developers: the next frame's picture, its video memory and a quick state go into a new folder
