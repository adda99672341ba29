// Remembers for the last four loaded files with pointers which of their words are pointers. Code that reads the files' data can't see that from a word's value.
#pragma once
#include "core/types.h"

i32 RelocMap_Record(void* base, const u32* slots, i32 count);  // slots: byte offsets of the pointers in the block `base`; only tests use the result
i32 RelocMap_Query(const void* base, const void* address);     // 1: there is a pointer at `address`; 0: something else, or a null pointer; -1: unknown
