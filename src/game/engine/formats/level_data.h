// The data of a level or model file, with pointers as console addresses.
#pragma once
#include "game/engine/formats/level_format.h"

#include <optional>
#include <span>
#include <vector>

struct LevelData {
    std::span<u8> bytes;
    u32 base;  // console address of the first byte

    static constexpr u32 Nowhere = 0xFFFFFFFF;
    u32 offsetOf(u32 address, u64 size = 1) const {  // Nowhere: the address is unaligned or the first byte's, or `size` bytes there don't fit
        const u32 offset = address - base;
        return address && offset && offset % 4 == 0 && offset < bytes.size() && size <= bytes.size() - offset ? offset : Nowhere;
    }
    template <class T> T* at(u64 offset, u64 count = 1) const {
        return offset <= bytes.size() && count * sizeof(T) <= bytes.size() - offset ? reinterpret_cast<T*>(bytes.data() + offset) : nullptr;
    }
    template <class T> T* find(ConsolePtr<T> pointer, u64 count = 1) const {
        const u32 offset = offsetOf(pointer.raw, count * sizeof(T));
        return offset == Nowhere ? nullptr : reinterpret_cast<T*>(bytes.data() + offset);
    }
    LevelHeader* header() const { return at<LevelHeader>(0); }  // null if the level is shorter than a header
};

struct LevelCopy {
    std::vector<u8> bytes;
    LevelData data() { return {bytes, ConsoleBase}; }
};
// A file holds the payload's length, the payload, the pointer map's length and the pointers' offsets. `pointers`: the pointer map, if another file has it.
// Returns nothing if the payload's length is invalid or the pointer map is missing.
std::optional<LevelCopy> LevelCopy_Make(std::span<const u8> file, std::span<const u8> pointers = {}, std::size_t least = sizeof(LevelHeader));

LevelData LevelData_Of(LevelHeader* level);  // for a level in the console's memory, with the length of its data in the word before it

// Both need a header, and are empty if the level has no such data.
std::span<LevelBlock> LevelData_Blocks(const LevelData& level);
std::span<NavFrame> LevelData_Lane(const LevelData& level, int lane);  // lane: 0 to 2

// map: offsets of the payload's pointers. Returns those that don't lead beyond the payload; other pointers become null.
std::vector<u32> Pointers_KeepSound(std::span<u8> payload, std::span<const u8> map);
