// Converts numbers of frames, and steps in a frame, that are given for 30 frames a second.
#pragma once
#include "game/engine/fixed_math.h"

inline i32 frames(i32 at30) { return fps60Mode ? 2 * at30 : at30; }
inline i32 perFrame(i32 at30) { return fps60Mode ? at30 / 2 : at30; }
