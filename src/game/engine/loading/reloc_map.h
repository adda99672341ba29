// Remembers which words of the last four relocated blocks were pointers. Readers of disc data can't see that from a word's value.
#pragma once
#include "core/types.h"

i32 RelocMap_Record(void* base, const u32* slots, i32 count);  // slots: byte offsets of the pointers
i32 RelocMap_Query(const void* base, const void* address);     // 1 a pointer, 0 no pointer, -1 unknown
