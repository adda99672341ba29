// No multiworld is played yet.
#include "ap/runtime/ap_runtime.h"
#include "ap/runtime/frame_watchdog.h"

void ApInput_FrameHook(ControllerBlock&) {}
void FrameWatchdog_BeginFrame() {}
void FrameWatchdog_EndFrame() {}
