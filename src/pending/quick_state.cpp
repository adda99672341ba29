// Nothing can be saved yet, so no capture is ever under way.
#include "states/quick_state.h"

void QuickState_RequestSave() {}
void QuickState_RequestLoad() {}
void QuickState_RunRequests() {}
void Capture_RequestQuickSave() {}
const char* Capture_Folder() { return "."; }
