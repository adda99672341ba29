// No race is viewed and no pad read yet.
#include "states/viewer.h"

bool Viewer_HoldsFrame() { return false; }
void Viewer_AfterFrame() {}
int Pad_ProcessFrame(ControllerBlock&) { return 0; }
