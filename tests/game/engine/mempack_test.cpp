/*
 * Checks the level's memory pack, which hands out memory from both ends of one range, and the
 * table that remembers which words of a loaded block are pointers. Low allocations grow upwards
 * and high ones downwards, and both draw on the same free bytes. Bookmarks wind the low end back
 * in stack order. The tests start from a fresh game, so the expected addresses and sizes are
 * exact.
 */
#include "game/engine/loading/reloc_map.h"
#include "tests/support/fresh_game.h"

#include <gtest/gtest.h>

static char* levelMemory() { return reinterpret_cast<char*>(MemPackNative_Get().arenaStart); }

TEST(MemPack, AllocatesFromBothEnds) {
    const FreshGame game;
    EXPECT_EQ(MemPack_FreeBytes(), 0x7FF800);
    EXPECT_EQ(AllocMem(5), levelMemory());
    // The 5 bytes before were rounded up to 8. A size of 0 takes nothing, so the free memory below
    // is short by 8 low and 8 high bytes, 16 in all.
    EXPECT_EQ(AllocMem(0), levelMemory() + 8);
    EXPECT_EQ(AllocHighMem(6), levelMemory() + 0x7FF800 - 8);
    EXPECT_EQ(MemPack_FreeBytes(), 0x7FF800 - 16);
    AllocMem(100);
    // The result is the new end of the block and not its start: the block begins at 8, and 50 is
    // rounded up to 52.
    EXPECT_EQ(MemPack_ReallocLast(50), levelMemory() + 8 + 52);
    MemPack_ClearHigh();
    MemPack_ClearLow();
    EXPECT_EQ(MemPack_FreeBytes(), 0x7FF800);
}

TEST(MemPack, BookmarksBringBackTheFreeMemory) {
    const FreshGame game;
    for (i32 i = 0; i < 16; ++i) {
        EXPECT_EQ(MemPack_PushBookmark(), i);
        AllocMem(4);
    }
    // Only 16 bookmarks fit, numbered 0 to 15. This push stores nothing, so the pop below goes
    // back to bookmark 15, with 15 * 4 = 60 bytes in use.
    EXPECT_EQ(MemPack_PushBookmark(), 16);
    EXPECT_EQ(MemPack_FreeBytes(), 0x7FF800 - 64);
    MemPack_RestoreBookmark(16);
    EXPECT_EQ(MemPack_FreeBytes(), 0x7FF800 - 64) << "that bookmark was never set";
    MemPack_PopBookmark();
    EXPECT_EQ(MemPack_FreeBytes(), 0x7FF800 - 60);
    // This also drops the later bookmarks, so three pops are enough to empty the pack.
    MemPack_RestoreBookmark(2);
    EXPECT_EQ(MemPack_FreeBytes(), 0x7FF800 - 8);
    MemPack_PopBookmark();
    MemPack_PopBookmark();
    MemPack_PopBookmark();
    EXPECT_EQ(MemPack_FreeBytes(), 0x7FF800);
}

TEST(MemPack, ExhaustionEndsTheProgram) {
    const FreshGame game;
    AllocMem(0x7FF800 - 4);
    EXPECT_DEATH(AllocMem(5), "\\[AP MEMPACK\\] AllocMem exhausted: need=5 free=4 pack=8386560");
    EXPECT_DEATH(AllocHighMem(5), "\\[AP MEMPACK\\] AllocHighMem exhausted: need=5 free=4 pack=8386560");
    // Here `need` is the growth of the last block, from 0x7FF800 - 4 to 0x7FF800 + 4 bytes.
    EXPECT_DEATH(MemPack_ReallocLast(0x7FF800 + 4), "exhausted: need=8 free=4");
    EXPECT_DEATH(AllocMem(-4), "exhausted: need=-4");
    // EXPECT_DEATH runs its statement in a child process, so the last 4 bytes are still free here.
    EXPECT_NE(AllocMem(4), nullptr);
}

TEST(MemPack, PackInsideAnotherIsEmptiedAlone) {
    const FreshGame game;
    void* const inner = AllocMem(1000);
    MemPack_Select(1);
    MemPack_Init(inner, 1000);
    EXPECT_EQ(AllocMem(1000), inner);
    MemPack_ClearLow();
    MemPack_ClearHigh();
    EXPECT_EQ(MemPack_FreeBytes(), 1000) << "a pack that never had a reset point";
}

TEST(RelocMap, RemembersTheLastFourBlocks) {
    const FreshGame game;
    // Byte offsets, whose low two bits do not count: 4 is word 1, 8 is word 2 and 70 is word 17.
    // The last one lies far outside the 80 bytes of a block.
    const u32 slots[] = {4, 8, 70, 0xFFFFFFF0};
    u32* block[5];
    for (u32*& b : block) {
        b = static_cast<u32*>(AllocMem(80));
        b[1] = b[17] = 0x80000000;
        b[2] = 0;
    }
    EXPECT_EQ(RelocMap_Query(block[0], block[0]), -1);
    const i32 first = RelocMap_Record(block[0], slots, 4);
    EXPECT_EQ(RelocMap_Query(block[0], block[0] + 1), 1);
    EXPECT_EQ(RelocMap_Query(block[0], block[0] + 2), 0) << "was a null pointer";
    EXPECT_EQ(RelocMap_Query(block[0], block[0] + 17), 1);
    EXPECT_EQ(RelocMap_Query(block[0], block[0] + 18), -1) << "behind the last slot";
    EXPECT_EQ(RelocMap_Query(block[1], block[0]), -1);
    EXPECT_EQ(RelocMap_Record(block[0], slots, 1), first) << "the same block keeps its place";
    // With block 0 that makes five blocks for four places, so the oldest one drops out.
    for (int i = 1; i < 5; ++i) RelocMap_Record(block[i], slots, 4);
    EXPECT_EQ(RelocMap_Query(block[0], block[0] + 1), -1);
    EXPECT_EQ(RelocMap_Query(block[4], block[4] + 1), 1);
}
