// Functions that the renderer calls and other folders define, in the files named here.
#pragma once
#include "renderer/draw_split.h"

// Answered in psx/gpu/gpu_state.cpp
VramRect Display_Area();  // the part of video memory that the console shows; if none was set, 512 x 240 pixels at (0, 0)
struct DisplayGround {
    bool clears;  // true: the frame begins filled with the colour below, otherwise with the contents of video memory
    u8 red, green, blue;
};
DisplayGround Display_Ground();

// Answered in psx/spu/audio.cpp
void Audio_FollowFocus(bool focused);  // call once a frame; mutes the sound while another window has the focus, if the player wants that

struct PadPicture {
    u32 buttons;                      // the pressed buttons, as bits of PadBit
    u8 leftX, leftY, rightX, rightY;  // 0 left or up, 128 at rest, 255 right or down
};

// Answered in states/viewer.cpp
int InputDisplay_GetPadState(PadPicture& pad);  // `pad` gets the state of the pad that is drawn over the picture; returns 0 if no pad is drawn
