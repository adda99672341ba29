// The real program on the test disc, without a window on the screen: from its boot to the main menu.
#include "tests/support/play_folder.h"
#include "tests/support/test_disc.h"

#include <fstream>
#include <gtest/gtest.h>

TEST(Boot, LoadsTheMainMenuInTenSteps) {
    const PlayFolder play;
    std::ofstream(play / "config.ini") << "[Video & QoL]\nskip_intro=1\n";
    const ProgramEnd end = play.run({"--disc", TestDisc_Image()}, {"VEK_DEV_FAST=1", "VEK_DEV_EXIT_FRAME=40"});
    EXPECT_EQ(end.status, 0) << end.err;
    std::size_t at = 0;
    for (int step = 0; step < 10; ++step) {
        at = end.out.find("Level 39 (screen1), load step " + std::to_string(step), at);
        ASSERT_NE(at, std::string::npos) << "step " << step << " of\n" << end.out;
    }
}
