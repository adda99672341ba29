#include "core/ids/game_mode.h"
#include "core/ids/geometry.h"
#include "game/draw/level/ground_detail.h"
#include "game/engine/game_globals.h"
#include "game/engine/scratchpad.h"
#include "game/engine/view/player_views.h"

#include "tests/support/console_static.h"

#include <array>
#include <gtest/gtest.h>

using namespace ids;

TEST(GroundDetail, DependsOnViewsAndOnWhatTheLevelAllows) {
    static LevelHeader& level = Console_Static<LevelHeader>();
    const struct {
        int players;
        u32 mode, flags;
        bool isLonger;
        std::array<i32, 6> depths;  // expected `lodDistance`, without its second value, which isn't used
        i32 farDepth;
    } cases[] = {
        {1, 0, 0, false, {8320, 24576, 3072, 1792, 896, 6976}, 6976},
        {1, 0, 0, true, {8320, 98304, 12288, 7168, 3584, 6976}, 6976},
        {1, 0, LevelFlag::Water, true, {8320, 24576, 3072, 1792, 3584, 6976}, 6976},
        {1, GameMode::Battle, 0, false, {7680, 1600, 1280, 640, 320, 1920}, 1920},
        {1, GameMode::Battle, LevelFlag::NearLod, true, {7680, 6400, 1280, 2560, 320, 6720}, 6720},
        {2, 0, 0, true, {6592, 16384, 8192, 6144, 3072, 21760}, 21760},
        {2, 0, LevelFlag::NearLod | LevelFlag::Water, true, {6592, 4096, 2048, 1536, 768, 5440}, 5440},
        {3, 0, 0, false, {1920, 1600, 1280, 640, 320, 0x10000}, 5440},
        {4, 0, 0, true, {1920, 6400, 5120, 2560, 1280, 0x10000}, 21760},
    };
    GameState& game = Game();
    CameraView view = {};
    view.projectionDistance = 256;
    game.level = &level;
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        level.flags = c.flags;
        game.playerCount = u8(c.players);
        game.gameMode = c.mode;
        g_levelOptions.increaseDrawDistance = c.isLonger;
        GroundDetail_Choose(game, level, view);
        const auto& d = Scratch().level.lodDistance;
        EXPECT_EQ((std::array{d[0], d[2], d[3], d[4], d[5], d[6]}), c.depths);
        EXPECT_EQ(GroundDetail_FarDepth(c.players), c.farDepth);
    }
    g_levelOptions.increaseDrawDistance = 0;
    game.playerCount = 1;
    game.gameMode = 0;
    game.level = nullptr;
}
