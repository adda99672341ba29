// Boots the real program from different test discs.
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
        // Searching on from the last find demands that steps 0 to 9 appear in this order.
        at = end.out.find("Level 39 (screen1), load step " + std::to_string(step), at);
        ASSERT_NE(at, std::string::npos) << "step " << step << " of\n" << end.out;
    }
}

TEST(Boot, PlaysADiscThatHasItsPartsElsewhere) {
    const PlayFolder play;
    std::ofstream(play / "config.ini") << "[Video & QoL]\nskip_intro=1\n";
    const ProgramEnd end = play.run({"--disc", TestDisc_Image("elsewhere")}, {"VEK_DEV_FAST=1", "VEK_DEV_RACE=0", "VEK_DEV_LAPS=1", "VEK_DEV_AUTOPILOT=1",
                                                                              "VEK_DEV_HIDDEN=1", "VEK_DEV_EXIT_AFTER_RACE=1"});
    EXPECT_EQ(end.status, 0) << end.err;
    EXPECT_TRUE(end.said("Disc: levels, sky: found at word")) << end.out;
    EXPECT_TRUE(end.said("Texts: archive entry 236"));
    // The program may find parts in other places, but must not give up on one and leave it out.
    EXPECT_FALSE(end.said("left out: ")) << end.out;

    // The same disc must also serve an adventure hub. Step 9 is the last of the ten steps counted
    // in the test above, so the load got through to its end.
    const ProgramEnd hub = play.run({"--disc", TestDisc_Image("elsewhere")},
                                    {"VEK_DEV_FAST=1", "VEK_DEV_MODE=adv", "VEK_DEV_RACE=26", "VEK_DEV_HIDDEN=1", "VEK_DEV_EXIT_FRAME=400"});
    EXPECT_EQ(hub.status, 0) << hub.err;
    EXPECT_TRUE(hub.said("Level 26 (hub2), load step 9")) << hub.out;
}

TEST(Boot, TheMenuOpensWithoutItsLevel) {
    const PlayFolder play;
    std::ofstream(play / "config.ini") << "[Video & QoL]\nskip_intro=1\n[Archipelago]\nwizard_done=1\n";
    const ProgramEnd end =
        play.run({"--disc", TestDisc_Image("menu")}, {"VEK_DEV_FAST=1", "VEK_DEV_HIDDEN=1", "VEK_DEV_PAD=menu+10:X", "VEK_DEV_EXIT_FRAME=300"});
    EXPECT_EQ(end.status, 0) << end.err;
    EXPECT_TRUE(end.said("The level is damaged.")) << end.out;
    // The menu's level is tried once; a second load would mean that the program goes round in
    // circles over a level it cannot use.
    EXPECT_EQ(end.loads("screen1"), 1);
}

TEST(Boot, ATrackWithoutGroundLeadsBackToTheMenu) {
    const PlayFolder play;
    std::ofstream(play / "config.ini") << "[Video & QoL]\nskip_intro=1\n";
    const ProgramEnd end = play.run({"--disc", TestDisc_Image("ground")}, {"VEK_DEV_FAST=1", "VEK_DEV_HIDDEN=1", "VEK_DEV_RACE=0", "VEK_DEV_EXIT_FRAME=600"});
    EXPECT_EQ(end.status, 0) << end.err;
    // The message must name the image in use, so its path is part of the expected text.
    EXPECT_TRUE(end.said("The ground of the level is damaged. It comes from " + TestDisc_Image("ground").string())) << end.out;
    // The second load of the menu's level is the way back from the track; with one load the
    // program would have stayed where the ground is missing.
    EXPECT_EQ(end.loads("screen1"), 2);
}
