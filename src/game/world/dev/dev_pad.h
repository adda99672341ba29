// Pads without a player: scripts and an autopilot for developers.
#pragma once
#include "core/types.h"

struct Driver;

bool DevPad_SawAllScreens();  // false: a screen that a script waits for didn't come; the log names it
struct DevPilotView {
    i32 node, target, heading;  // frames of the lane: nearest one, and the one to steer for; angle to that one
};
DevPilotView DevPad_Pilot(i32 port);
Driver* DevPad_RacingDriver(i32 player);  // null if no race runs
