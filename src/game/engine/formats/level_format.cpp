#include "game/engine/formats/level_format.h"
#include <cstring>

namespace {
// The word before a level in memory is the length of the level's data.
std::size_t payloadSize(const LevelHeader* level) {
    const u8* before = reinterpret_cast<const u8*>(level) - sizeof(u32);
    if (!PsxSpace_Contains(before, sizeof(u32))) return 0;
    u32 size;
    std::memcpy(&size, before, sizeof size);
    return PsxSpace_Contains(level, size) ? size : 0;
}
}  // namespace

void* Level_Pointer(const LevelHeader* level, u32 word, std::size_t size) {
    if (!level || !word || (word & 3)) return nullptr;
    const std::size_t offset = word - PsxSpace_ToConsole(level), whole = payloadSize(level);  // an address before the level gives a huge offset, refused below
    if (u32(offset) >= whole || size > whole - u32(offset)) return nullptr;
    return PsxSpace_ToHost(word);
}
