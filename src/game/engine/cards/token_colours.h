// The colour of the token on each trophy track.
#pragma once
#include "core/table.h"
#include "core/types.h"

// by level: 0 red, 1 green, 2 blue, 3 yellow
inline constexpr auto TokenColour = Table_Of<u8>({1, 0, 3, 0, 3, 2, 0, 1, 2, 1, 3, 2, 1, 3, 0, 2});
