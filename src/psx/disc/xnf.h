// The list of streamed music and voices, as the disc holds it.
#pragma once
#include "core/types.h"
#include <string_view>

struct StreamManifest {                                                     // followed by the disc position of each stream file (u32) and the entries
    char magic[4];                                                          // "XINF"
    u32 version, groupCount, positionCount, entryCount;                     // version 102, 3 groups
    u32 fileCount[3], firstPosition[3], groupEntryCount[3], firstEntry[3];  // index: ids::XaCategory
};
struct StreamEntry {
    u8 channel, file;
    i16 length;
};
static_assert(sizeof(StreamManifest) == 68 && sizeof(StreamEntry) == 4);

bool Xnf_LookupEntry(std::string_view name, u32 group, u32 number, StreamEntry* out);  // false also for an entry without sound
bool Xnf_CountMissingStreams(int* missing);                                            // false if the game's own list is missing or damaged, which is logged
