// No room is played alone yet.
#include "solo/solo.h"

void Solo_ShutdownAll() {}
bool Solo_IsBusy() { return false; }
SoloJobState Solo_GetJobState() { return SoloJobState::None; }
