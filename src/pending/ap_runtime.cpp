// The multiworld presses no buttons yet.
#include "game/asks/every_frame.h"
#include "game/engine/controller.h"

void ApInput_FrameHook(ControllerBlock&) {}
