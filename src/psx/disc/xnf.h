// Reads a list of streamed music and voices (XNF).
#pragma once
#include "core/types.h"
#include <string_view>

struct StreamManifest {  // head of the list's file; then follow a u32 for each stream file, which nothing reads, and a `StreamEntry` for each track
    char magic[4];
    u32 version, groupCount, positionCount, entryCount;                     // `version` 102 and `groupCount` 3; other lists are refused
    u32 fileCount[3], firstPosition[3], groupEntryCount[3], firstEntry[3];  // index: `ids::XaCategory`
};
struct StreamEntry {
    u8 channel, file;
    i16 length;
};
static_assert(sizeof(StreamManifest) == 68 && sizeof(StreamEntry) == 4);

bool Xnf_LookupEntry(std::string_view name, u32 group, u32 number, StreamEntry* out);  // `group`: `ids::XaCategory`; false also for a track of length 0
// Counts the missing stream files of the game's list. False if the list is missing or damaged.
bool Xnf_CountMissingStreams(int* missing);
