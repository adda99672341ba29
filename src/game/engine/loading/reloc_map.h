// Remembers which words of the last four relocated blocks held a pointer, for readers of disc data that cannot tell it from the value.
#pragma once
#include "core/types.h"

i32 RelocMap_Record(void* base, const u32* slots, i32 count);  // slots: byte offsets of the relocated words
i32 RelocMap_Query(const void* base, const void* address);     // 1 a pointer, 0 not, -1 unknown
