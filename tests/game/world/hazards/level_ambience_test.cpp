/*
 * Checks the sounds that a level makes by itself, through `Level_UpdateAmbience`. The tests put a
 * level or a driver into the global game state, update, and read the countdown or the loop volume
 * from the shared sound state. Fresh sound and level objects keep the tests apart, and the
 * pointers are taken out of the game state at the end.
 */
#include "game/engine/sound/sound_state.h"
#include "game/world/hazards/level_ambience.h"

#include "core/ids/archive.h"
#include "core/ids/level.h"
#include "game/engine/driver.h"
#include "game/engine/sound/sound.h"
#include "game/world/hazards/level_objects.h"
#include "tests/support/fresh_game.h"
#include "tests/support/sound.h"
#include "tests/support/test_level.h"

#include <gtest/gtest.h>

using namespace ids;

TEST(LevelAmbience, PlacesOfTheLevelAreHeardOnItsTrack) {
    EXPECT_EQ(Sound_VolumeAt(300), 255);
    // Halfway between 300 and 6000 the volume is half of 255, rounded up.
    EXPECT_EQ(Sound_VolumeAt(3150), 128);
    EXPECT_EQ(Sound_VolumeAt(6000), 0);

    const FreshSpu silence;
    const i32& countdown = Sound_State().levelCountdown[1];  // frames until the next sound that comes from the points of path 1
    for (const auto& [level, players, sounds] : {std::tuple{Level::MarlinBay, 1, true}, {Level::MarlinBay, 3, false}, {Level::WhiteoutRidge, 1, false}}) {
        const FreshLevel fresh(u8(players), level);
        Game().level = TestLevel_Load(Archive::level(level) + 1);
        ASSERT_GT(Level_Path(1).count, 0);
        Level_UpdateAmbience(Game());
        EXPECT_EQ(countdown > 0, sounds) << level << " " << players;
        Game().level = nullptr;
    }
}

TEST(LevelAmbience, RollingGroundIsHeardWhileItMovesAKart) {
    const FreshSpu silence;
    const FreshLevel fresh(3, Level::AmberShrine);
    Driver& driver = *static_cast<Driver*>(AllocMem(sizeof(Driver)));
    std::memset(static_cast<void*>(&driver), 0, sizeof driver);
    Game().drivers[2] = &driver;
    const FadeLoop& loop = Sound_State().levelLoops[0];
    driver.carryVelocity.x = 256;
    Level_UpdateAmbience(Game());
    EXPECT_GT(loop.volume, 0u);
    driver.carryVelocity = {};
    // Gives the loop ten updates to fade to silence.
    for (int frame = 0; frame < 10; ++frame) Level_UpdateAmbience(Game());
    EXPECT_EQ(loop.volume, 0u);
    Game().drivers[2] = nullptr;
}
