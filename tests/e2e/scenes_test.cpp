// The scenes at the end of an adventure in the real program, while the player keeps pressing X.
#include "tests/support/play_folder.h"

#include <gtest/gtest.h>

TEST(ScenesOfAnAdventure, TheLastWinLeadsOverThePodiumAndTheCreditsBackToTheHub) {
    constexpr int Finished = 56;  // prize number of the last boss race
    const PlayFolder folder;
    std::string presses = "VEK_DEV_PAD=";
    for (int frame = 250; frame < 640; frame += 25) presses += (frame > 250 ? "," : "") + std::to_string(frame) + ":X";
    const ProgramEnd end = folder.play(
        {"VEK_DEV_MODE=adv", "VEK_DEV_RACE=25", "VEK_DEV_PRIZE=" + std::to_string(Finished), "VEK_DEV_NO_PICTURES=1", "VEK_DEV_EXIT_FRAME=640", presses});
    EXPECT_EQ(end.status, 0) << end.err;
    std::size_t at = 0;
    for (const char* const line : {"(hub1), load step 9", "Scene begins on level 25, prize 56", "Scene on level 25 is over", "(ending42), load step 9",
                                   "Scene on level 42 is over", "(credit44), load step 9", "(hub1), load step 9"}) {
        at = end.out.find(line, at);
        ASSERT_NE(at, end.out.npos) << line << "\n" << end.out;
    }
}
