/*
 * Divides memory from its callers into packet arenas and ordering buffers, with every cursor at
 * the start. Packet arenas also get a limit before their end, which leaves a margin.
 */
#include "game/engine/view/frame_buffers.h"

#include "game/engine/game_globals.h"
#include "game/engine/mempack.h"
#include "psx/gte/precision_cache.h"

// Drops a partial last word: a size of 1003 bytes ends at 1000.
static char* endOf(void* start, i32 size) { return static_cast<char*>(start) + (size & ~3); }

void PrimBuffer_Set(PrimArena& arena, void* start, i32 size) {
    arena.size = size;
    arena.start = arena.cursor = arena.startAgain = static_cast<u32*>(start);
    arena.end = reinterpret_cast<u32*>(endOf(start, size));
    arena.limit = reinterpret_cast<u32*>(endOf(start, size) - PrimBufferMargin);
}

void ArenaBuffer_Set(OrderingBuffer& buffer, void* start, i32 size) {
    buffer.size = size;
    buffer.start = buffer.cursor = start;
    buffer.end = endOf(start, size);
}

void PrimArena_UseLargeBuffers(GameState& game) {
    constexpr u32 Size = 0x200000;
    using LargeArea = u8[2][Size];
    LargeArea& area = FixedBlock_As<LargeArea, fixed_blocks::Primitives>();
    // Only two areas exist, one per display buffer; with more than four players the buffers keep
    // their present memory.
    if (game.playerCount > 4) return;
    for (int i = 0; i < 2; ++i) PrimBuffer_Set(game.displayBuffers[i].primitives, area[i], i32(Size));
    PrecisionCache_SetWindow(area, sizeof area);
}
