// Places in the saved memory for records that the game has only once.
#pragma once
#include "psx/fixed_blocks.h"

namespace static_blocks {
enum Id { Boss, Sound, Card, Ghost, Controllers, LoadQueue, MemPacks, RaceEntry, Records, Adventure, Chase, Remarks, Times, Count };
// bytes reserved for each record, in the order of Id
inline constexpr u32 Sizes[Count] = {256, 4096, 1024, 128, 1024, 256, 384, 128, 5632, 128, 64, 64, 160};

consteval u32 sizeBefore(int block) {
    u32 size = 0;
    for (int i = 0; i < block; ++i) size += Sizes[i];
    return size;
}
inline constexpr u32 BlockSize = fixed_blocks::Placed.block[fixed_blocks::Globals].size;
inline constexpr u32 First = (BlockSize - sizeBefore(Count)) & ~15u;  // offset of the first record in the block Globals, behind GameGlobals and GameState
}  // namespace static_blocks

template <class T, static_blocks::Id Block> T& StaticBlock_As() {
    static_assert(sizeof(T) <= static_blocks::Sizes[Block] && alignof(T) <= 16);
    constexpr u32 Offset = fixed_blocks::Placed.block[fixed_blocks::Globals].address - ConsoleBase + static_blocks::First + static_blocks::sizeBefore(Block);
    return *reinterpret_cast<T*>(g_console + Offset);
}
