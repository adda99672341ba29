/*
 * Checks the mapping between host memory and console addresses, then the allocator that works
 * inside the same block of memory. The address tests probe both ends of the range, with the null
 * pointer and address 0 standing for each other. The arena tests count bytes with headers
 * included, so their sums need an empty arena at the start, which the fixture's member provides.
 */
#include "tests/support/fresh_arena.h"

#include <algorithm>
#include <cstring>
#include <gtest/gtest.h>

namespace {
struct Arena : testing::Test {
    const FreshArena fresh;
};
}  // namespace

TEST(ConsoleSpace, TellsWhatLiesInside) {
    EXPECT_EQ(PsxSpace_ToConsole(g_console), 0x80000000u);
    EXPECT_EQ(PsxSpace_ToConsole(nullptr), 0u);
    EXPECT_EQ(PsxSpace_ToHost(0x84FFFFFF), g_console + ConsoleSize - 1);
    EXPECT_EQ(PsxSpace_ToHost(0), nullptr);
    EXPECT_TRUE(PsxSpace_Contains(g_console + ConsoleSize - 4, 4));
    EXPECT_FALSE(PsxSpace_Contains(g_console + ConsoleSize - 4, 5));
    EXPECT_FALSE(PsxSpace_Contains(g_console - 1));
    EXPECT_FALSE(PsxSpace_IsAddress(0x80000002));
    EXPECT_FALSE(PsxSpace_IsAddress(0x85000000));
    EXPECT_EXIT(PsxSpace_ToConsole(g_console + ConsoleSize), testing::ExitedWithCode(1), "outside PSX space.*PsxSpace_Outside[+-]");
}

TEST_F(Arena, TakesRequestsUpToItsSize) {
    EXPECT_EQ(Arena_UsedBytes(), 0u);
    // A block costs 16 bytes on top of the request: 0x3FFFFF0 + 16 = 0x4000000 fills the arena,
    // and one byte more cannot fit. A request for 0 bytes still needs its 16, hence the null once
    // the arena is full.
    EXPECT_EQ(Arena_Alloc(0x3FFFFF1), nullptr);
    void* const all = Arena_Alloc(0x3FFFFF0);
    EXPECT_EQ(all, g_console + MainMemorySize + 16);
    EXPECT_EQ(Arena_UsedBytes(), ArenaSize);
    EXPECT_EQ(Arena_Alloc(0), nullptr);
    PsxSpace_Free(all);
    EXPECT_NE(Arena_Alloc(0), nullptr);
    EXPECT_EQ(Arena_UsedBytes(), 16u);
}

TEST_F(Arena, MergesFreedNeighboursAndGivesZeros) {
    auto* const first = static_cast<unsigned char*>(Arena_Alloc(100));
    void* const second = Arena_Alloc(100);
    void* const third = Arena_Alloc(100);
    // 100 + 16 = 116 bytes, rounded up to 128 for each block.
    ASSERT_EQ(Arena_UsedBytes(), 3 * 128u);
    // Without this fill the later check for zeros could pass on memory that was never written. The
    // 240 bytes checked also span the place where the second block's header was.
    std::memset(first, 0xEE, 100);
    PsxSpace_Free(first);
    PsxSpace_Free(second);
    EXPECT_EQ(Arena_Alloc(256 - 16), first) << "two blocks make one, which is then given whole";
    EXPECT_TRUE(std::all_of(first, first + 240, [](unsigned char c) { return c == 0; }));
    PsxSpace_Free(first);
    EXPECT_EQ(Arena_Alloc(256 - 32), first);
    EXPECT_EQ(Arena_UsedBytes(), 256u + 128u) << "a rest of 16 bytes is not split off";
    EXPECT_GT(Arena_Alloc(16), third);
}

TEST_F(Arena, RefusesToFreeWhatIsNotInUse) {
    int local = 0;
    const auto refused = testing::ExitedWithCode(1);
    EXPECT_EXIT(PsxSpace_Free(&local), refused, "PsxSpace_Free got a block it did not allocate.");
    auto* const block = static_cast<unsigned char*>(Arena_Alloc(64));
    // The refused calls run in a child process, so the block is still in use here and the next
    // line can free it.
    EXPECT_EXIT(PsxSpace_Free(block + 16), refused, "did not allocate");
    PsxSpace_Free(block);
    EXPECT_EXIT(PsxSpace_Free(block), refused, "did not allocate");
}
