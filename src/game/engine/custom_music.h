// Music of custom tracks in place of the disc's.
#pragma once
#include "core/types.h"

bool CustomMusic_ReadSectors(void* out, u32 position, u32 count);  // false: the position is on the disc
