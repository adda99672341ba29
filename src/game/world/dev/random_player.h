// Players that press buttons at random, to find faults (VEK_DEV_RANDOM=seed).
#pragma once
#include "game/engine/math_types.h"
#include "psx/pad/pad_frame.h"

struct RandomWish {
    enum Kind { Press, Drive, GoTo } kind = Press;
    u32 buttons = 0;  // RawPad bits, 1 for a pressed button; the buttons for driving are added later
    u8 steering = 128;
    LVec3 goal{};
};
bool RandomPlayer_IsOn();
bool RandomPlayer_Wish(i32 port, RandomWish& out);  // false: this pad has no player

int RandomPlayer_Step();          // call once a frame; returns the scancode of a key to press, 0 none. Ends the program if the run is stuck
const char* RandomPlayer_Text();  // text to type into a text field that has opened
bool RandomPlayer_IsStuck();      // true: one screen stayed open for so long that the run has failed
void RandomPlayer_Report();
