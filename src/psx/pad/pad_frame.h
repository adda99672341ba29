// Fills the console's pad ports from the devices, and makes gamepads rumble.
#pragma once
#include "core/types.h"

void Pad_AssembleFrame();
void Pad_ReplayOrAssemble();  // call once a frame
// Call when a key, button or axis is pressed: a press that ends before the next frame counts, too. `id`: as in InputDevice; `code`: as in a binding
void Pad_NotePress(i32 id, i32 code);
i32 Axis_ApplyDeadZone(i32 value, i32 percent);  // `value`: -32768 to 32767
// Returns 0 to 255, 128 at rest. `deadzone`: in per cent; `modern`: a quarter of the stick's way gives the full value.
u8 Stick_ToByte(i32 value, i32 deadzone, bool modern);

struct DevPadOutput {
    u16 buttons;  // `ids::RawPad` bits, each 0 while the button is pressed
    u8 steering;  // 0 left, 128 straight on, 255 right
};

// Answered in game/world/dev/dev_pad.cpp
bool DevPad_Override(i32 port, DevPadOutput& out);  // true: a developer's tool replaces the pad by `out` for this frame

void Pad_Rumble(int port, const u8* motors, int count);  // `motors`: strength of the fast motor, then of the slow one
bool Pad_CanRumble(int player);
