// The motors of the pads: rumble, and the pull of steering wheels.
#pragma once
#include "core/types.h"

struct ControllerBlock;
struct ControllerRecord;
struct Driver;

// Runs the fast motor, unless that motor already runs for as long. duration: in frames of 1/30 s, here and in `Pad_SetRumbleB`. pattern: the motor rests in
// frames whose number shares a bit with `pattern`; 0: no rests.
void Pad_SetRumbleA(Driver& driver, i32 duration, i32 pattern);
void Pad_SetRumbleB(Driver& driver, i32 duration, i32 level);  // strong motor, level 0-255; ignored if the motor already runs as strongly

// Lets a steering wheel pull for `time` ticks (960 a second), unless a stronger pull is on. code: WheelPullA or WheelPullB, plus a strength up to 15.
inline constexpr i32 WheelPullA = 0x10, WheelPullB = 0x20;
void Pad_SetWheelForce(const Driver& driver, i32 code, i32 time);

void Pad_EndRumble();

void Rumble_SetNeeds(ControllerRecord& pad);       // stores how much current each motor needs; call for a new pad
void Pad_UpdateRumble(ControllerBlock& block);     // call once a frame
void Pad_UpdateActuators(ControllerBlock& block);  // call at every vertical blank
