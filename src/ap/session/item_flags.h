// What a room says about an item, as bits that can be combined. 0: filler.
#pragma once
#include "core/types.h"

namespace ItemFlag {
inline constexpr u32 Progression = 1, Useful = 2, Trap = 4, Any = Progression | Useful | Trap;
}
