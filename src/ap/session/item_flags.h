// What a room says of an item: of use to whom, or a trap. None of them: filler.
#pragma once
#include "core/types.h"

namespace ItemFlag {
inline constexpr u32 Progression = 1, Useful = 2, Trap = 4, Any = Progression | Useful | Trap;
}
