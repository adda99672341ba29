// What a player has begun is there again when the program starts anew.
#include "tests/support/play_folder.h"

#include <gtest/gtest.h>

TEST(Saves, AnAdventureIsFoundAgainAfterARestart) {
    const PlayFolder play;
    const auto run = [&](const std::string& pad, const char* lastFrame) {
        return play.play({"VEK_DEV_PAD=" + pad, std::string("VEK_DEV_EXIT_FRAME=") + lastFrame});
    };
    // Through the title to the second profile, a name of two letters, and the first racer.
    const ProgramEnd begun = run("30:X:3,60:X:3,80:R:3,90:X:3,115:X:3,122:X:3,129:Z:3,136:R:3,143:X:3,170:X:3", "210");
    EXPECT_EQ(begun.status, 0) << begun.err;
    const std::string slots = play.read("memcards/slot0/BASCUS-90817-SLOTS");
    ASSERT_EQ(slots.size(), 256u + 5760u) << begun.out;
    EXPECT_EQ(slots.substr(256 + 4 + 80 + 24, 3), std::string("AA\0", 3));

    // It is copied to the first place, and the copy deleted.
    const auto names = [&] {
        constexpr std::size_t Name = 256 + 4 + 24, Profile = 80;
        const std::string file = play.read("memcards/slot0/BASCUS-90817-SLOTS");
        return std::string(file.c_str() + Name) + ',' + (file.c_str() + Name + Profile);
    };
    run("30:Z:3,60:X:3,90:R:3,96:H:3,102:L:3,108:X:3", "130");
    EXPECT_EQ(names(), "AA,AA");
    run("30:Z:3,60:X:3,90:S:3,96:T:3,102:S:3,108:X:3", "130");
    EXPECT_EQ(names(), ",AA");

    const ProgramEnd found = run("30:X:3,60:X:3,80:R:3,90:X:3", "130");
    EXPECT_TRUE(found.said("Level 26")) << "it goes on in its hub\n" << found.out;
}
