// Pads without a player: scripts and an autopilot for developers.
#pragma once
#include "core/types.h"

struct Driver;

bool DevPad_SawAllScreens();  // false: a screen that a script waits for didn't come; the log names it
struct DevPilotView {
    i32 node, target, heading;  // node: nearest frame of the lane, target: frame to steer for (-1 none), heading: angle towards the target
};
DevPilotView DevPad_Pilot(i32 port);
Driver* DevPad_RacingDriver(i32 player);  // null without such a player, and while no race runs
