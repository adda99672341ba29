// The pads shake. Nothing happens for computer-driven karts, and for pads that lie unused on the table.
#pragma once
#include "core/types.h"

struct ControllerBlock;
struct ControllerRecord;
struct Driver;

void Pad_SetRumbleA(Driver& driver, i32 duration, i32 pattern);  // the fast motor; only longer than what runs. Pattern: ControllerRecord::motorMask
void Pad_SetRumbleB(Driver& driver, i32 duration, i32 level);    // the strong one; level 0-255, only stronger than what runs

// A steering wheel pulls for so many ticks, but not against a stronger pull. The code is a side and a strength up to 15.
inline constexpr i32 WheelPullA = 0x10, WheelPullB = 0x20;
void Pad_SetWheelForce(const Driver& driver, i32 code, i32 time);

void Pad_EndRumble();  // nobody drives any more

void Rumble_SetNeeds(ControllerRecord& pad);       // of a pad that was plugged in
void Pad_UpdateRumble(ControllerBlock& block);     // once a frame
void Pad_UpdateActuators(ControllerBlock& block);  // once a vertical blank: to the devices
