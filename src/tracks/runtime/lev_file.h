// The container of a level file: a payload, and a map of the payload's pointers.
#pragma once
#include "core/digest.h"
#include <cstring>
#include <vector>

inline constexpr std::size_t MostLevBytes = 16 << 20, MostVrmBytes = 4 << 20;

struct LevPayload {
    Bytes bytes;
    std::vector<bool> isPointer;  // true: the word of `bytes` with this index is a pointer; empty if the map was not read, so `isListed` can't be used

    bool isListed(u64 slot) const { return slot % 4 == 0 && slot < bytes.size() && isPointer[slot / 4]; }
    bool holds(u64 at, u64 size) const { return at <= bytes.size() && bytes.size() - at >= size; }
    template <class T> T get(u64 at) const {  // only allowed if `holds` is true for the value's bytes
        T value;
        std::memcpy(&value, bytes.data() + at, sizeof(T));
        return value;
    }
};

LevPayload LevPointerMap_Parse(Bytes file);  // the result refers to the bytes of `file`; throws a Refusal if the file is damaged
// Offset to which the pointer at `slot` leads; 0 for a null pointer. Throws if the pointer is wrong, or if the target has fewer than `size` bytes.
u32 LevPointerMap_Resolve(const LevPayload& payload, u64 slot, u64 size);
// Returns the table's offset; 0 for an empty table without a pointer. Throws `refusal` if the pointer is wrong.
u32 LevPointerMap_ResolveTable(const LevPayload& payload, u64 slot, u64 count, u64 entrySize, const char* refusal);

struct LevTable {
    u64 at;
    u32 count;
};
LevTable Lev_Instances(const LevPayload& payload);
u16 Lev_ModelOfInstance(const LevPayload& payload, u64 instance);  // returns an ids::Model; instance: offset of the object
