// Pads that nobody holds: scripts and an autopilot for developers.
#pragma once
#include "core/types.h"

struct Driver;

struct DevPadOutput {
    u16 buttons;  // as the console's port has them: 0 pressed
    u8 steering;  // 0 left, 128 straight on, 255 right
};
bool DevPad_Override(i32 port, DevPadOutput& out);  // true: it takes the place of the pad for this frame
struct DevPilotView {
    i32 node, target, heading;  // of its lane: nearest frame and the one it steers for; angle to that
};
DevPilotView DevPad_Pilot(i32 port);
Driver* Race_ActiveDriver(i32 player);  // null unless a race runs
