// The pad whose buttons are shown over the picture.
#pragma once
#include "core/types.h"

extern bool g_inputDisplayOn;  // nothing in the program turns it on yet

struct PadPicture {
    u32 buttons;
    u8 leftX, leftY, rightX, rightY;  // 128 at rest
};
int InputDisplay_GetPadState(PadPicture& pad);  // 0 when none is shown
