// Reads entries of the game archive BIGFILE.BIG without the load queue.
#pragma once
#include "core/digest.h"
#include <array>
#include <optional>
#include <vector>

// buffer: in the console's memory, with space for whole sectors. With `relocate` returns the payload with working pointers. Null: the entry can't be used or is
// too large.
void* Bigfile_ReadEntry(i32 number, bool relocate, void* buffer, u32 bufferSize, u32* size);
std::optional<std::vector<u8>> Bigfile_ReadEntryAlloc(i32 number);  // none: the entry is empty, can't be read or has more than 8 MiB
std::optional<std::array<u8, 2048>> Bigfile_ReadStart(i32 number);  // the entry's first bytes; none: as in `Bigfile_ReadEntryAlloc`

struct RelocatableFile {
    Bytes payload;
    Bytes map;  // offsets in `payload` of the words that are pointers
};
std::optional<RelocatableFile> Relocations_Find(Bytes file);  // none: the file is damaged or has no pointer map
bool Relocations_AreValid(Bytes map, Bytes payload);          // true: the pointers in `map` lie in the payload and don't lead beyond the payload
void Asset_RelocatePointers(void* payload, const u32* offsets, u32 count);
