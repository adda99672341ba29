// Nothing can be saved yet, so no capture is ever under way.
#include "states/quick_state.h"
#include "core/dev_tools.h"
#include "game/asks/recording.h"

bool QuickState_RequestSave() { return false; }
bool QuickState_RequestLoad() { return false; }
void QuickState_RunRequests() {}
void Capture_RequestQuickSave() {}
const char* Capture_Folder() { return "."; }
