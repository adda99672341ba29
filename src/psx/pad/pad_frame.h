// Once a frame the devices fill the console's pad ports, and the game's rumble goes back to them.
#pragma once
#include "core/types.h"

void Pad_AssembleFrame();
void Pad_ReplayOrAssemble();                            // a replay's pads, when one plays
i32 Axis_ApplyDeadZone(i32 value, i32 percent);         // of a stick's way, -32768 to 32767
u8 Stick_ToByte(i32 value, i32 deadzone, bool modern);  // 128 at rest; modern: all the way at a quarter

struct DevPadOutput {
    u16 buttons;  // as the console's port has them: 0 pressed
    u8 steering;  // 0 left, 128 straight on, 255 right
};

// Answered in game/world/dev/dev_pad.cpp
bool DevPad_Override(i32 port, DevPadOutput& out);  // asked of the game's scripts: true, it takes the place of the pad for this frame

void Pad_Rumble(int port, const u8* motors, int count);  // fast, slow; for a fifth of a second
bool Pad_CanRumble(int player);
