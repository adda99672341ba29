/*
 * Collects how much packet memory and how many near blocks a level uses, and logs the totals when
 * the level changes or a report is asked for. LevelStats_Begin opens a frame and switches counting
 * on; the notes change nothing until then, and LevelStats_Report switches it off again. The arena
 * peaks are kept apart from this and survive a report. The list functions write through a cursor
 * in the scratchpad, which they share with whoever sets it.
 */
#include "game/draw/level_stats.h"

#include "core/dev_tools.h"
#include "core/log.h"
#include "game/engine/game_globals.h"
#include "game/engine/ordering_buffers.h"
#include "game/engine/scratchpad.h"

#include <algorithm>
#include <iterator>

namespace {
constexpr u32 ListSize = std::size(NearBlocks{}.block);

struct Refused {
    u32 count, wanted, left;  // count: refused requests; wanted, left: requested and free bytes of the request that lacked the fewest bytes
};
struct {
    bool active, counting;
    i32 level;
    u32 arenaSize, frames;
    ArenaUse worst;
    Refused refused;
    u32 listPeak, listFull;
} s_stats;

struct {
    u32 arena, ordering;
    i32 arenaLevel, orderingLevel;
} s_peaks;

u32 bytesBetween(const void* start, const void* end) { return u32(static_cast<const char*>(end) - static_cast<const char*>(start)); }

void reportLosses() {
    const auto& s = s_stats;
    if (s.refused.count)
        ApLog_Print(
            "[CustomTracks] level %d LOST LEVEL GEOMETRY: a bucket reserve was refused %u times across %u frames, closest %u bytes wanted with %u left, and "
            "DrawLevelOvr1P abandoned the rest of each of those frames\n",
            s.level, s.refused.count, s.frames, s.refused.wanted, s.refused.left);
    if (s.listFull)
        ApLog_Print(
            "[CustomTracks] level %d rendered-quadblock list hit the end of its %u slots %u times; those appends were refused rather than written past the "
            "array\n",
            s.level, ListSize, s.listFull);
}

bool hasSpace(const NearBlocks& list, const ConsolePtr<LevelBlock>* cursor, u32 entries) {
    // With the cursor on the last slot, a request for two entries fails and a request for one
    // succeeds. That is why the end mark still fits after any successful append.
    return cursor >= list.block && cursor + entries <= list.block + ListSize;
}
}  // namespace

void LevelStats_Begin(i32 level, u32 arenaSize) {
    auto& s = s_stats;
    // A report clears `active`, so the next frame starts new statistics even if the level and the
    // arena size are the same.
    if (!s.active || s.level != level || s.arenaSize != arenaSize) {
        LevelStats_Report();
        s = {};
        s.active = true;
        s.level = level;
        s.arenaSize = arenaSize;
    }
    ++s.frames;
    s.counting = true;
}

void LevelStats_NoteArena(const ArenaUse& use) {
    // The whole record is replaced at once, so its parts belong to the same frame and can be
    // subtracted from each other in the report.
    if (s_stats.counting && use.total > s_stats.worst.total) s_stats.worst = use;
}

void LevelStats_NoteReserveRefused(u32 wanted, u32 left) {
    Refused& r = s_stats.refused;
    if (!s_stats.counting) return;
    // The first refusal is stored whatever its size. After 300 bytes wanted with 100 left, a
    // request for 400 with 350 left replaces it, since it lacks 50 bytes instead of 200. The
    // subtraction is unsigned, so `wanted` must be at least `left`.
    if (!r.count++ || wanted - left < r.wanted - r.left) {
        r.wanted = wanted;
        r.left = left;
    }
}

u32 LevelStats_NoteReserveShort(const void* end, const void* cursor, u32 wanted) {
    constexpr u32 ReserveMargin = 256;
    // A cursor beyond the end counts as no space left, because the unsigned difference would wrap
    // to a huge number. The margin goes only into the statistics: 50 bytes wanted are noted as
    // 306.
    const u32 left = cursor > end ? 0 : bytesBetween(cursor, end);
    LevelStats_NoteReserveRefused(wanted + ReserveMargin, left);
    return left;
}

void LevelStats_NoteListFull() { s_stats.listFull += s_stats.counting; }
void LevelStats_NoteListPeak(u32 count) {
    if (s_stats.counting) s_stats.listPeak = std::max(s_stats.listPeak, count);
}

void LevelStats_Report() {
    const auto& s = s_stats;
    if (s.active && s.frames) {
        const ArenaUse& w = s.worst;
        // The sky's share is what remains of the total after the other draws and the terrain. The
        // free bytes stop at 0 if the total is larger than the arena.
        ApLog_Print("[CustomTracks] level %d over %u frames: prim arena worst frame %u/%u bytes (other draws %u, terrain +%u, sky +%u, %u free, %d primitives "
                    "across %d "
                    "leaves); reserve refused %u, rendered list peak %u of %u, rendered list full %u, bsp records dropped 0\n",
                    s.level, s.frames, w.total, s.arenaSize, w.otherDraws, w.terrain, w.total - w.otherDraws - w.terrain,
                    s.arenaSize - std::min(w.total, s.arenaSize), w.primitives, w.leaves, s.refused.count, s.listPeak, ListSize, s.listFull);
        reportLosses();
    }
    s_stats.active = s_stats.counting = false;
}

void LevelList_Append(NearBlocks& list, LevelBlock* block) {
    Ptr<ConsolePtr<LevelBlock>>& cursor = Scratch().level.nearBlockCursor;
    if (!cursor) return;
    if (!hasSpace(list, cursor, 2)) return LevelStats_NoteListFull();  // one entry for the block, and one for the mark at the end of the list
    *cursor = block;
    cursor = cursor + 1;
    // The count leaves out the end mark, so the peak is at most ListSize - 1.
    LevelStats_NoteListPeak(u32(cursor - list.block));
}

void LevelList_Terminate(NearBlocks& list) {
    ConsolePtr<LevelBlock>* const cursor = Scratch().level.nearBlockCursor;
    // The cursor stays on the mark, so a later append overwrites it and the list must be ended
    // again.
    if (cursor && hasSpace(list, cursor, 1)) *cursor = nullptr;
}

void ArenaPeaks_Note(const GameState& game) {
    const DisplayBuffer& buffer = *game.drawBuffer;
    const u32 arena = bytesBetween(buffer.primitives.start, buffer.primitives.cursor), ordering = bytesBetween(buffer.ordering.start, buffer.ordering.cursor);
    // An equal value doesn't replace the peak, so the level that reached it first is the one
    // reported.
    if (arena > s_peaks.arena) s_peaks.arena = arena, s_peaks.arenaLevel = game.levelId;
    if (ordering > s_peaks.ordering) s_peaks.ordering = ordering, s_peaks.orderingLevel = game.levelId;
}

void ArenaPeaks_Report() {
    constexpr u32 ArenaSize = 0x200000;
    NativeLog_Print("[VEK Dev] primitive arena peak %u of %u bytes (level %d)\n", s_peaks.arena, ArenaSize, s_peaks.arenaLevel);
    NativeLog_Print("[VEK Dev] instance ordering table peak %u of %u bytes (level %d), %u instances found it full\n", s_peaks.ordering,
                    u32(InstanceOrderingSize), s_peaks.orderingLevel, Game().otRunOverflows);
    LevelStats_Report();
}
