/*
 * Checks the measurements that are logged when a level ends, and the limit of the list of near
 * blocks. Notes gather between two calls of LevelStats_Begin with different levels, and the second
 * call writes the summary that the test reads from the captured error output.
 */
#include "core/log.h"
#include "game/draw/level_stats.h"
#include "game/engine/scratchpad.h"
#include "tests/support/fresh_game.h"

#include <gtest/gtest.h>

TEST(LevelStats, TellsTheWorstFrameAndWhatWasLost) {
    testing::internal::CaptureStderr();
    for (u32 frame = 0; frame < 3; ++frame) {
        LevelStats_Begin(128, 1000);
        // Frame 1 is the worst with 800 of terrain and 1200 in total, which leaves 1200 - 100 -
        // 800 = 300 for the sky. That is more than the 1000 available, so the log tells 0 free.
        LevelStats_NoteArena({100, 500 + 300 * (frame & 1), 900 + 300 * (frame & 1), 7, 3});
    }
    LevelStats_NoteReserveRefused(400, 380);
    // This refusal was 300 bytes short and the first only 20, so the first is reported as the
    // closest.
    LevelStats_NoteReserveRefused(400, 100);
    LevelStats_Begin(3, 1000);  // another level: this ends the measurement of level 128 and logs its result
    const std::string log = testing::internal::GetCapturedStderr();
    EXPECT_NE(
        log.find(
            "level 128 over 3 frames: prim arena worst frame 1200/1000 bytes (other draws 100, terrain +800, sky +300, 0 free, 7 primitives across 3 leaves)"),
        std::string::npos)
        << log;
    EXPECT_NE(log.find("refused 2 times across 3 frames, closest 400 bytes wanted with 380 left"), std::string::npos) << log;
    testing::internal::CaptureStderr();
    LevelStats_Report();
    LevelStats_Report();
    const std::string last = testing::internal::GetCapturedStderr();
    // The first and the last match are the same, so the second report didn't repeat the line.
    EXPECT_EQ(last.find("level 3"), last.rfind("level 3"));
}

TEST(LevelStats, ListOfBlocksKeepsSpaceForItsEnd) {
    const FreshGame fresh;
    NearBlocks& list = Render_NearBlocks()[0];
    LevelBlock* const block = reinterpret_cast<LevelBlock*>(AllocMem(sizeof(LevelBlock)));
    Scratch().level.nearBlockCursor = list.block;
    Render_NearBlocks()[1].block[0] = block;
    // More blocks than the 1024 entries can take. Those that don't fit are dropped, and entry 1023
    // stays free for the null that ends the list.
    for (int i = 0; i < 1100; ++i) LevelList_Append(list, block);
    LevelList_Terminate(list);
    EXPECT_EQ(list.block[1022].get(), block);
    EXPECT_EQ(list.block[1023].get(), nullptr);
    EXPECT_EQ(Render_NearBlocks()[1].block[0].get(), block);
}
