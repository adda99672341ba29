// The face of a character of the disc.
#pragma once
#include "core/types.h"

inline constexpr i32 PortraitScale = 4096 * 3 / 4;  // as the tables have it
void Portrait_Draw(i32 character, i32 x, i32 y, i32 scale = PortraitScale);
