// Functions that the renderer calls and other folders define.
#pragma once
#include "renderer/draw_split.h"

// Answered in psx/gpu/gpu_state.cpp
VramRect Display_Area();  // the part of video memory that the console shows; if none was set, 512 x 240 pixels at (0, 0)
struct DisplayGround {
    bool clears;  // true: the frame begins with the colour below, otherwise with the contents of video memory
    u8 red, green, blue;
};
DisplayGround Display_Ground();

// Answered in psx/spu/audio.cpp
void Audio_FollowFocus(bool focused);  // call once a frame; may mute the sound while another window has the focus

struct PadPicture {
    u32 buttons;                      // bits of `PadBit`
    u8 leftX, leftY, rightX, rightY;  // 0: left or up, 128: at rest, 255: right or down
};

// Answered in states/viewer.cpp
int InputDisplay_GetPadState(PadPicture& pad);  // 0: no pad is drawn
