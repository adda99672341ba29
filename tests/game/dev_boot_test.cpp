/*
 * Sets one development variable at a time and checks which level Dev_BootLevelOverride picks, with
 * -1 for no override, and which menu page and adventure progress it prepares on the way.
 */
#include "core/ids/progress.h"
#include "game/dev_boot.h"
#include "game/engine/cards/progress.h"
#include "tests/support/fresh_game.h"

#include <cstdlib>
#include <gtest/gtest.h>

// Removes the variable again, so that each call sees only its own.
static i32 bootWith(const char* name, const char* value) {
    setenv(name, value, 1);
    const i32 level = Dev_BootLevelOverride();
    unsetenv(name);
    return level;
}

TEST(DevBoot, LevelsAndWhatTheyNeed) {
    const FreshGame game;
    EXPECT_EQ(Dev_BootLevelOverride(), -1);
    EXPECT_EQ(bootWith("VEK_DEV_GARAGE", "1"), 40);
    EXPECT_EQ(Progress_Adventure().character, -1);
    EXPECT_EQ(Globals().mainMenuScreen, ids::MenuPage::Garage);
    EXPECT_EQ(bootWith("VEK_DEV_SCRAPBOOK", "1"), 64);
    EXPECT_EQ(bootWith("VEK_DEV_ENDING", "0"), -1);
    EXPECT_EQ(bootWith("VEK_DEV_ENDING", "2"), 43);
    EXPECT_EQ(Progress_Adventure().rewardBits[3], 0x100000u);
    EXPECT_EQ(Progress_Adventure().rewardBits[0], 0u);
    EXPECT_EQ(bootWith("VEK_DEV_ENDING", "1"), 43);
    // Bits 22 to 31 here and 0 to 7 of the next word form one run of 18 bits, 22 to 39.
    EXPECT_EQ(Progress_Adventure().rewardBits[0], 0xFFC00000u);
    EXPECT_EQ(Progress_Adventure().rewardBits[1], 0xFFu);
    // Only has to return; it has no result to check.
    Dev_PoisonStack();
}
