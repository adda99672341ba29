#include "core/dev_switches.h"
#include "psx/vblank.h"

#include <SDL3/SDL_timer.h>
#include <gtest/gtest.h>

namespace {
class Blanks : public ::testing::Test {
protected:
    void SetUp() override {
        Dev_Switches().fast = 1;  // blanks come without waiting
        g_blankLog = {};
    }
    void TearDown() override {
        Dev_ReadSwitches();
        g_blankLog = {};
    }
    static i32 blanksOf(i32 mode) {
        const i32 before = VSync_Wait(-1);
        VSync_Wait(mode);
        return VSync_Wait(-1) - before;
    }
};
}  // namespace

TEST_F(Blanks, EachHasItsLinesWhateverTheClockSays) {
    const i64 lines = VBlank_Lines();
    EXPECT_EQ(blanksOf(-1), 0);
    EXPECT_EQ(blanksOf(0), 1);
    EXPECT_EQ(blanksOf(3), 3);
    EXPECT_EQ(VBlank_Lines() - lines, (1 + 3) * LinesPerBlank);
}

TEST_F(Blanks, PlayAsTheyWereRecorded) {
    g_blankLog = {BlankLogMode::Record, true, {}, 0, 0, 0, false, false};
    VSync_Wait(0);
    VSync_Wait(2);
    ASSERT_EQ(g_blankLog.index, 2);
    EXPECT_EQ(g_blankLog.counts[0], 1);
    EXPECT_EQ(g_blankLog.counts[1], 2);

    g_blankLog = {BlankLogMode::Play, true, {4, 0}, 0, 2, 0, false, false};
    EXPECT_EQ(blanksOf(0), 4);
    EXPECT_FALSE(g_blankLog.ranShort);
    EXPECT_EQ(blanksOf(2), 2);
    EXPECT_TRUE(g_blankLog.ranShort);  // 0 blanks are invalid in a recording, so the wait takes the 2 that were asked for
}

TEST_F(Blanks, TooManyWaitsOfAFrameAreNoted) {
    g_blankLog = {BlankLogMode::Record, true, {}, 0, 0, 0, false, false};
    for (int i = 0; i < 64; ++i) ReplayVsync_Record(1);
    EXPECT_FALSE(g_blankLog.overflowed);
    ReplayVsync_Record(1);
    EXPECT_TRUE(g_blankLog.overflowed);
    EXPECT_EQ(g_blankLog.index, 64);
}

TEST_F(Blanks, ComeAtTheRateOfTheConsole) {
    Dev_Switches().fast = 0;
    FramePacer_SetRatio(2, 1);  // twice as fast; also resets the time of the next blank
    VSync_Wait(0);
    const u64 start = SDL_GetTicksNS();
    VSync_Wait(10);
    // fewer than 10 blanks, because on a busy computer the first is already due
    EXPECT_GE(SDL_GetTicksNS() - start, u64(8.5 * 897619 / 53693175 / 2 * 1e9));
    EXPECT_EQ(FramePacer_SetRatio(0, 5), 1);
}
