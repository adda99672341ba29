// Records of the game with a room of their own in the saved block of its globals (GameStatics): whoever changes such a record rebuilds only those
// who use it. Each header has the function that leads to its record.
#pragma once
#include "psx/fixed_blocks.h"

namespace static_rooms {
enum Id { Boss, Sound, Card, Ghost, Controllers, LoadQueue, MemPacks, RaceEntry, Records, Adventure, Chase, Remarks, Times, Count };
inline constexpr u32 Sizes[Count] = {256, 4096, 1024, 128, 1024, 256, 384, 128, 5632, 128, 64, 64, 160};  // with room to grow

consteval u32 sizeBefore(int room) {
    u32 size = 0;
    for (int i = 0; i < room; ++i) size += Sizes[i];
    return size;
}
inline constexpr u32 BlockSize = fixed_blocks::Placed.block[fixed_blocks::Globals].size;
inline constexpr u32 First = (BlockSize - sizeBefore(Count)) & ~15u;  // GameGlobals and GameState end before it
}  // namespace static_rooms

template <class T, static_rooms::Id Room> T& StaticRoom_As() {
    static_assert(sizeof(T) <= static_rooms::Sizes[Room] && alignof(T) <= 16);
    constexpr u32 Offset = fixed_blocks::Placed.block[fixed_blocks::Globals].address - ConsoleBase + static_rooms::First + static_rooms::sizeBefore(Room);
    return *reinterpret_cast<T*>(g_console + Offset);
}
