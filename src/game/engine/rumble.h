// The pad of a player shakes. Nothing happens for computer-driven karts.
#pragma once
#include "core/types.h"

struct Driver;

void Pad_SetRumbleA(Driver& driver, i32 duration, i32 level);  // the strong motor; only longer than what runs
void Pad_SetRumbleB(Driver& driver, i32 duration, i32 level);  // level 0-255, only stronger than what runs
