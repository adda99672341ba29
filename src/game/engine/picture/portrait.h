// Draws the faces of the disc's characters.
#pragma once
#include "core/types.h"

inline constexpr i32 PortraitScale = 4096 * 3 / 4;  // 4096 = 1.0
void Portrait_Draw(i32 character, i32 x, i32 y, i32 scale = PortraitScale);
