// Presses the players' buttons for developers: by scripts, or by an autopilot that drives.
#pragma once
#include "core/types.h"

struct Driver;

bool DevPad_SawAllScreens();  // false: a script still waits for a screen, which the log names
struct DevPilotView {
    i32 node, target, heading;  // nearest frame of the lane, frame to steer for (both -1: none), and direction in which the autopilot steers
};
DevPilotView DevPad_Pilot(i32 port);
// the player's kart in a race or battle, also in the countdown and after the finish; null in hubs, menus and scenes, during a pause and while a level loads
Driver* DevPad_RacingDriver(i32 player);
