// Entries of the game's archive, read for the program itself, and the pointers in them.
// A relocatable entry is {payload length, payload, length of the pointer map, offsets of the pointer words in the payload}.
#pragma once
#include "core/digest.h"
#include <optional>
#include <vector>

// Into a buffer of the console's memory with room for whole sectors. With `relocate` answers the payload, its pointers ready to use.
void* Bigfile_ReadEntry(i32 number, bool relocate, void* buffer, u32 bufferSize, u32* size);
std::optional<std::vector<u8>> Bigfile_ReadEntryAlloc(i32 number);  // at most 8 MiB

struct RelocatableFile {
    Bytes payload;
    Bytes map;  // offsets
};
std::optional<RelocatableFile> Relocations_Find(Bytes file);  // none when the file is damaged
bool Relocations_AreValid(Bytes map, Bytes payload);          // each offset names a word of the payload, and that leads into the payload
void Asset_RelocatePointers(void* payload, const u32* offsets, u32 count);
