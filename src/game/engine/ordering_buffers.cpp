/*
 * Provides the ordering tables of the two alternating frames: those for instances are allocated
 * once and kept, those of the frames come from the level memory at each set-up.
 */
#include "game/engine/ordering_buffers.h"

#include "core/fatal.h"
#include "game/engine/game_state.h"
#include "game/engine/mempack.h"
#include "game/engine/view/frame_buffers.h"
#include "psx/console_space.h"

void* OrderingBuffers_Get(u32 frame) {
    static void* buffers[2];
    void*& buffer = buffers[frame & 1];
    if (!buffer) buffer = Arena_Alloc(u32(InstanceOrderingSize));
    if (!buffer) Native_Fatal("VEK Native - Memory", "Could not allocate the instance ordering tables.");
    return buffer;
}

void OrderingBuffers_SetUp(GameState& game) {
    for (u32 i = 0; i < 2; ++i) {
        ArenaBuffer_Set(game.displayBuffers[i].ordering, OrderingBuffers_Get(i), InstanceOrderingSize);
        // The player count must be final by now: two players need 2 * 1024 + 6 = 2054 entries, or
        // 8216 bytes.
        game.swapchainOt[i] = static_cast<u32*>(AllocMem(i32(Ot_EntryCount(game.playerCount) * 4)));
    }
}
