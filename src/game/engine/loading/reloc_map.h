// Remembers which words of the last loaded files are pointers.
#pragma once
#include "core/types.h"

// slots: byte offsets of the pointers in the block `base`. Returns a number for the block, which only tests use.
i32 RelocMap_Record(void* base, const u32* slots, i32 count);
i32 RelocMap_Query(const void* base, const void* address);  // 1: a pointer; 0: something else, or a null pointer; -1: unknown
void RelocMap_Forget();                                     // call after a save state was loaded: its blocks may lie where others were recorded
