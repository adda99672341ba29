#include "game/engine/sound/sound_state.h"
#include "game/world/hazards/level_ambience.h"

#include "core/ids/archive.h"
#include "core/ids/level.h"
#include "game/engine/sound/sound.h"
#include "game/world/hazards/level_objects.h"
#include "tests/support/fresh_game.h"
#include "tests/support/sound.h"
#include "tests/support/test_level.h"

#include <gtest/gtest.h>

using namespace ids;

TEST(LevelAmbience, PlacesOfTheLevelAreHeardOnItsTrack) {
    EXPECT_EQ(Sound_VolumeAt(300), 255);
    EXPECT_EQ(Sound_VolumeAt(3150), 128);
    EXPECT_EQ(Sound_VolumeAt(6000), 0);

    const FreshSpu silence;
    const i32& countdown = Sound_State().levelCountdown[1];  // until the next cry of the second channel
    for (const auto& [level, players, sounds] : {std::tuple{Level::MarlinBay, 1, true}, {Level::MarlinBay, 3, false}, {Level::WhiteoutRidge, 1, false}}) {
        const FreshLevel fresh(u8(players), level);
        Game().level = TestLevel_Load(Archive::level(level) + 1);
        ASSERT_GT(Level_Path(1).count, 0);
        Level_UpdateAmbience(Game());
        EXPECT_EQ(countdown > 0, sounds) << level << " " << players;
        Game().level = nullptr;
    }
}
