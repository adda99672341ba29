/*
 * Keeps, for up to four loaded blocks, one bit per word that tells whether the word held a pointer
 * when the block was recorded. RelocMap_Record fills a record from the list of slots, and
 * RelocMap_Query looks it up by the block's start.
 */
#include "game/engine/loading/reloc_map.h"

#include "psx/console_space.h"

#include <algorithm>
#include <cstring>
#include <new>
#include <vector>

namespace {
struct Record {
    const unsigned char* base = nullptr;
    std::vector<bool> isPointer;  // for each 4-byte word
};
Record s_records[4];
// Starts at 3 so that the first block goes into record 0.
i32 s_lastWritten = 3;

i32 recordFor(const unsigned char* base) {
    for (i32 i = 0; i < 4; ++i)
        if (s_records[i].base == base) return i;
    // A block at a known address replaces its own record; another one takes the next place in the
    // ring, 0 after 3.
    return (s_lastWritten + 1) & 3;
}

// An offset that leads out of the console's memory comes from a damaged file, and is ignored.
bool slotIsReadable(const unsigned char* base, u32 offset) { return PsxSpace_Contains(base + (offset & ~3u), 4); }

std::vector<bool> markPointers(const unsigned char* base, const u32* slots, i32 count) {
    std::size_t slotCount = 0;
    for (i32 i = 0; i < count; ++i)
        if (slotIsReadable(base, slots[i])) slotCount = std::max<std::size_t>(slotCount, slots[i] / 4 + 1);
    // The marks reach only to the last readable slot; words behind it are unknown to
    // RelocMap_Query.
    std::vector<bool> marks(slotCount);
    for (i32 i = 0; i < count; ++i) {
        if (!slotIsReadable(base, slots[i])) continue;
        u32 word;
        // The lowest two bits of an offset don't count: offset 34 means word 8, read at 32.
        std::memcpy(&word, base + (slots[i] & ~3u), 4);
        if (word) marks[slots[i] / 4] = true;
    }
    return marks;
}
}  // namespace

i32 RelocMap_Record(void* base, const u32* slots, i32 count) {
    const auto* bytes = static_cast<const unsigned char*>(base);
    const i32 index = s_lastWritten = recordFor(bytes);
    // Emptied first, so that no marks of an earlier block remain if memory runs out.
    s_records[index] = {};
    try {
        s_records[index] = {bytes, markPointers(bytes, slots, count)};
    } catch (const std::bad_alloc&) {  // `RelocMap_Query` then returns -1 for this block
    }
    return 2 * index;
}

i32 RelocMap_Query(const void* base, const void* address) {
    const auto* first = static_cast<const unsigned char*>(base);
    const auto* wanted = static_cast<const unsigned char*>(address);
    if (!first || wanted < first) return -1;
    const std::size_t slot = std::size_t(wanted - first) / 4;
    for (const Record& record : s_records)
        if (record.base == first && slot < record.isPointer.size()) return record.isPointer[slot];
    return -1;
}

void RelocMap_Forget() { std::fill(std::begin(s_records), std::end(s_records), Record{}); }
