// The game runs at 30 or 60 frames a second. Lengths and speeds are written as they are at 30.
#pragma once
#include "game/engine/fixed_math.h"

inline i32 frames(i32 at30) { return fps60Mode ? 2 * at30 : at30; }    // so many frames last as long
inline i32 perFrame(i32 at30) { return fps60Mode ? at30 / 2 : at30; }  // a step as long in the same time
