// Which colour has the token that is won on each of the sixteen tracks.
#pragma once
#include "core/types.h"

inline constexpr u8 TokenColour[16] = {1, 0, 3, 0, 3, 2, 0, 1, 2, 1, 3, 2, 1, 3, 0, 2};  // by level; each colour has four tracks
