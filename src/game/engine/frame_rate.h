// The game runs at 30 or 60 frames a second. Durations and speeds are written for 30.
#pragma once
#include "game/engine/fixed_math.h"

inline i32 frames(i32 at30) { return fps60Mode ? 2 * at30 : at30; }    // number of frames with the same duration
inline i32 perFrame(i32 at30) { return fps60Mode ? at30 / 2 : at30; }  // step in a frame that gives the same speed
