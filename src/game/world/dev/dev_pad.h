// Pads that nobody holds: scripts and an autopilot for developers.
#pragma once
#include "core/types.h"

struct Driver;

bool DevPad_SawAllScreens();  // that the scripts wait for; says which did not come
struct DevPilotView {
    i32 node, target, heading;  // of its lane: nearest frame and the one it steers for; angle to that
};
DevPilotView DevPad_Pilot(i32 port);
Driver* DevPad_RacingDriver(i32 player);  // null unless a race runs
