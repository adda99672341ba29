// The game runs at 30 or 60 frames a second. These functions convert numbers of frames, and steps in a frame, that are given for 30.
#pragma once
#include "game/engine/fixed_math.h"

inline i32 frames(i32 at30) { return fps60Mode ? 2 * at30 : at30; }    // number of frames that last as long as `at30` frames at 30 a second
inline i32 perFrame(i32 at30) { return fps60Mode ? at30 / 2 : at30; }  // step in each frame for the speed that `at30` gives at 30 frames a second
