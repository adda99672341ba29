// Presses the players' buttons for developers, for example by a script or an autopilot.
#pragma once
#include "core/types.h"

struct Driver;

bool DevPad_SawAllScreens();  // false: a script still waits for a screen, which the log names
struct DevPilotView {
    i32 node, target, heading;  // only set on tracks: indices of the lane's points near the kart and to steer for (-1: none), and the direction to steer in
};
DevPilotView DevPad_Pilot(i32 port);
// null except on tracks and in arenas; also null during a pause and while a level loads
Driver* DevPad_RacingDriver(i32 player);
