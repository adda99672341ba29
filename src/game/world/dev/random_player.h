// Players at random, for runs that look for faults: VEK_DEV_RANDOM=seed. They drive, press whatever they like, pause, quit, go from pad to pad in a hub.
// The same seed plays the same evening again.
#pragma once
#include "game/engine/math_types.h"
#include "psx/pad/pad_frame.h"

struct RandomWish {
    enum Kind { Press, Drive, GoTo } kind = Press;
    u32 buttons = 0;  // 1 pressed; on top of what driving presses by itself
    u8 steering = 128;
    LVec3 goal{};  // of GoTo
};
bool RandomPlayer_IsOn();
bool RandomPlayer_Wish(i32 port, RandomWish& out);  // false: nobody holds this pad

int RandomPlayer_Step();          // once a frame: the key of the window that is pressed besides, 0 none
const char* RandomPlayer_Text();  // for a field that has opened
bool RandomPlayer_IsStuck();      // no button leads away from a screen
void RandomPlayer_Report();       // where they were
