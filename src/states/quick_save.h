// Requests for a quick save, a quick load, or a capture of the next frame. They are carried out between two frames.
#pragma once
#include "core/dev_tools.h"
#include "game/asks/recording.h"

bool QuickState_RequestSave();  // both return false if an earlier request is still waiting
bool QuickState_RequestLoad();
void QuickState_Finish();         // for the program's end: waits until the current save is written
void Capture_RequestQuickSave();  // makes the capture's folder, requests a quick save into it, and sets captureFrame of the developer switches
