/*
 * Checks the estimate of a frame's work, which is the longest of the recent durations, and the
 * number of vertical blanks that a shown frame takes.
 */
#include "core/dev_switches.h"
#include "game/engine/view/frame_pace.h"
#include "psx/vblank.h"
#include "tests/support/fresh_game.h"

#include <gtest/gtest.h>

TEST(FramePace, OneSlowFrameIsExpectedAgainForTenSeconds) {
    FrameWork work;
    for (int frame = 0; frame < 59; ++frame) work.add(3);
    EXPECT_GE(work.expected(), 2 * BlankMilliseconds) << "too few are known, so the next one begins immediately";
    work.add(9);
    for (int frame = 0; frame < 599; ++frame) {
        EXPECT_EQ(work.expected(), 9);
        work.add(4);
    }
    // The 9 still counts after 598 shorter frames and has dropped out after 600.
    work.add(4);
    EXPECT_EQ(work.expected(), 4);
    work.forget();
    EXPECT_GE(work.expected(), 2 * BlankMilliseconds);
}

TEST(FramePace, FramesOfFastRunsTakeTheirBlanks) {
    const FreshGame game;
    Dev_Switches().fast = 1;
    for (const auto& [fps60, blanks] : {std::pair(1, 1), std::pair(0, 2)}) {
        fps60Mode = fps60;
        const i32 before = VSync_Wait(-1);
        // Each blank counts vsyncCountdown down through this callback. It is removed at the end,
        // or it would go on in later tests.
        VBlank_SetCallback([] { --Globals().vsyncCountdown; });
        FramePace_Begin();
        EXPECT_EQ(VSync_Wait(-1), before) << "none before the pads are read";
        FramePace_Show();
        EXPECT_EQ(VSync_Wait(-1), before + blanks);
    }
    VBlank_SetCallback(nullptr);
    Dev_ReadSwitches();
}
