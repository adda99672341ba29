// Requests for a quick save, a quick load, or a capture of the next frame; served between two frames.
#pragma once
#include "core/dev_tools.h"
#include "game/asks/recording.h"

bool QuickState_RequestSave();  // false: one is still to be served, here and below
bool QuickState_RequestLoad();
void QuickState_Finish();         // the program ends: waits for the one that is being written
void Capture_RequestQuickSave();  // makes the capture's folder and sets captureFrame of the developer switches
