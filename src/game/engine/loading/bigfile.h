// Reads entries of the game archive BIGFILE.BIG without the load queue. An entry with pointers usually is {length of the data, data, length of the pointer map,
// pointer map}: a pointer is stored as an offset in the data, and the map lists where in the data the pointers are.
#pragma once
#include "core/digest.h"
#include <optional>
#include <vector>

// Reads an entry into a buffer of the console's memory, which needs space for whole sectors. With `relocate` returns the payload with working pointers,
// otherwise the buffer. Null: the entry can't be read, is damaged or doesn't fit.
void* Bigfile_ReadEntry(i32 number, bool relocate, void* buffer, u32 bufferSize, u32* size);
std::optional<std::vector<u8>> Bigfile_ReadEntryAlloc(i32 number);  // none if the entry can't be read or has more than 8 MiB

struct RelocatableFile {
    Bytes payload;
    Bytes map;  // offsets in `payload` of the words that are pointers
};
std::optional<RelocatableFile> Relocations_Find(Bytes file);  // none if the file is damaged or has no pointer map of its own
bool Relocations_AreValid(Bytes map, Bytes payload);  // true: every pointer that `map` lists lies in the payload and leads into the payload or to its end
void Asset_RelocatePointers(void* payload, const u32* offsets, u32 count);
