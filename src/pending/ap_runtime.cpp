// No multiworld is played yet.
#include "ap/runtime/ap_runtime.h"
#include "ap/runtime/frame_watchdog.h"
#include "game/asks/every_frame.h"
#include "game/engine/controller.h"

void ApInput_FrameHook(ControllerBlock&) {}
void FrameWatchdog_BeginFrame() {}
void FrameWatchdog_EndFrame() {}
