// The container of a level file: a payload, and a map of the payload's words that are pointers. The file may come from a stranger, so these functions refuse a
// damaged one with a reason. The game itself reads levels by game/engine/formats/level_data.h, which leaves out damaged parts.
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
    template <class T> T get(u64 at) const {  // copies a value out of the payload; only allowed if `holds` is true for the value's bytes
        T value;
        std::memcpy(&value, bytes.data() + at, sizeof(T));
        return value;
    }
};

LevPayload LevPointerMap_Parse(Bytes file);  // the result refers to the bytes of `file`; throws a Refusal if the file is damaged
// Offset to which the pointer at `slot` leads; 0 for a null pointer. Throws if the pointer is wrong, or if the target has fewer than `size` bytes.
u32 LevPointerMap_Resolve(const LevPayload& payload, u64 slot, u64 size);
// Offset of the table with `count` entries to which the pointer at `slot` leads; 0 only if `count` is 0. Throws `refusal` if the pointer is wrong.
u32 LevPointerMap_ResolveTable(const LevPayload& payload, u64 slot, u64 count, u64 entrySize, const char* refusal);

struct LevTable {
    u64 at;
    u32 count;
};
LevTable Lev_Instances(const LevPayload& payload);
u16 Lev_ModelOfInstance(const LevPayload& payload, u64 instance);  // the id (ids::Model) of an object's model; instance: offset of the object
