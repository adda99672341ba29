// What the renderer asks of the console's machine and the game above it; they define it.
#pragma once
#include "renderer/draw_split.h"

// Answered in psx/gpu/gpu_state.cpp
VramRect Display_Area();  // what the console shows, or would show in its current mode
struct DisplayGround {
    bool clears;  // the frame begins with this colour, else with what video memory holds
    u8 red, green, blue;
};
DisplayGround Display_Ground();

// Answered in psx/spu/audio.cpp
void Audio_FollowFocus(bool focused);  // once a frame: of the window

struct PadPicture {
    u32 buttons;                      // PadBit
    u8 leftX, leftY, rightX, rightY;  // 128 at rest
};

// Answered in states/viewer.cpp
int InputDisplay_GetPadState(PadPicture& pad);  // the pad whose buttons are shown over the picture; 0 when none is
