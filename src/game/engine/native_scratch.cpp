/*
 * Resets the scratchpad and divides the fixed block of clip records into equal parts, one for each
 * player.
 */
#include "game/engine/native_scratch.h"

#include "core/log.h"
#include "game/engine/scratchpad.h"
#include "psx/console_space.h"

#include <cstdio>
#include <cstdlib>

static char* blockStart(fixed_blocks::Id id) { return static_cast<char*>(PsxSpace_ToHost(fixed_blocks::Placed.block[id].address)); }

void Scratchpad_Reset() { Scratch() = {}; }

u32* NativeScratch_ClipBuffer(u32 player, u32 players, u32 entries) {
    // Computed in 64 bits so that a large request can't wrap round and seem to fit. Four players
    // with 96000 entries each need 1536000 bytes, which is exactly the capacity; player 2 then
    // starts 192000 words in.
    const bool fits = player < players && players <= 4 && entries <= 0x0FFFFFFF && u64(players) * entries * 4 <= ClipCapacity;
    if (!fits) {
        NativeLog_PrintError("FATAL: clip buffer exceeds native scratch capacity (player=%u players=%u entries=%u capacity=%u)\n", player, players, entries,
                             ClipCapacity);
        std::abort();
    }
    return reinterpret_cast<u32*>(blockStart(fixed_blocks::ClipRecords)) + std::size_t(player) * entries;
}
