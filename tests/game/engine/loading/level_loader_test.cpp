// The whole road from the disc to a running level, in this process and without a picture.
#include "core/dev_switches.h"
#include "core/ids/game_mode.h"
#include "core/ids/level.h"
#include "core/log.h"
#include "core/settings.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/level_loader.h"
#include "game/engine/loading/level_request.h"
#include "game/engine/main_loop.h"
#include "psx/disc/disc.h"
#include "psx/spu/audio.h"
#include "psx/vblank.h"
#include "tests/support/test_disc.h"

#include <cstdlib>
#include <cstring>
#include <gtest/gtest.h>

using namespace ids;

namespace {
// Boots the game from the test disc for each test and waits for the main menu. The tests share one
// process, so `SetUp` clears the game's state and `TearDown` undoes the settings.
class RunningGame : public ::testing::Test {
protected:
    static constexpr int MostPasses = 2000;

    void SetUp() override {
        setenv("SDL_AUDIO_DRIVER", "dummy", 1);
        Dev_Switches().fast = 1;
        g_settings.skipIntro = true;
        // Has to come before `Game_Start`, or the state left by the previous test would still be
        // there.
        std::memset(static_cast<void*>(&Globals()), 0, sizeof(GameStatics));
        ASSERT_EQ(Disc_UseCandidate(TestDisc_Image().string()), DiscCheck::Valid);
        Game_Start();
        runUntilReady();
        ASSERT_EQ(Game().levelId, Level::MainMenu);
    }

    void TearDown() override {
        VBlank_SetCallback(nullptr);
        Audio_Shutdown();
        Dev_ReadSwitches();
        g_settings = {};
    }

    static bool isRunning() { return Globals().loadingStage == LoadingStage::Running && Globals().loadStep == LoadStep::None; }
    // Runs at least one pass before it looks at the state, and at most `MostPasses`, so a load
    // that hangs becomes a failure. A failed ASSERT leaves just this function, which is why
    // callers check the level themselves.
    static void runUntilReady() {
        int pass = 0;
        do ASSERT_TRUE(Game_RunPass());
        while (!isRunning() && ++pass < MostPasses);
        ASSERT_TRUE(isRunning()) << "loading stage " << Globals().loadingStage << ", step " << Globals().loadStep;
    }
    static void go(i32 level) {
        ApLevel_RequestLoad(level);
        Globals().transitionLevel = Transition::Covered;  // the curtain takes seconds
        runUntilReady();
    }
};
}  // namespace

TEST_F(RunningGame, LoadsEveryLevelOfTheDisc) {
    for (i32 level = 0; level < LevelCount; ++level) {
        SCOPED_TRACE(level);
        go(level);
        const GameState& game = Game();
        ASSERT_EQ(game.levelId, level);
        ASSERT_TRUE(game.level);
        EXPECT_EQ(game.levelName, LevelTable[std::size_t(level)].file);
        EXPECT_EQ((game.gameMode & GameMode::Hub) != 0, LevelTable[std::size_t(level)].kind == LevelKind::Hub);
        EXPECT_EQ(game.playerCount, level == Level::MainMenu || level == Level::Scrapbook ? 4 : 1);
        // A few passes more show that the level also runs after it has been loaded.
        for (int frame = 0; frame < 3; ++frame) ASSERT_TRUE(Game_RunPass());
    }
}

TEST_F(RunningGame, RestartsWithTheSameMemory) {
    go(Level::DustbowlGorge);
    // Measured with the level already loaded, so each restart must come back to exactly these
    // numbers. Over 200 restarts even a small loss each time adds up to a difference.
    const i32 free = MemPack_FreeBytes(), bookmarks = Globals().currentMempack->bookmarkCount;
    const i32 instances = Pool_Of(PoolId::Instance).freeList.count;
    for (int restart = 0; restart < 200; ++restart) {
        Globals().loadStep = LoadStep::RestartRequested;
        Globals().transitionLevel = Transition::Covered;
        runUntilReady();
    }
    EXPECT_EQ(MemPack_FreeBytes(), free);
    EXPECT_EQ(Globals().currentMempack->bookmarkCount, bookmarks);
    EXPECT_EQ(Pool_Of(PoolId::Instance).freeList.count, instances);
}

// The text may go on after the name, as in "hub2_extra". An unknown name gives 0, which is also
// the number of a level.
TEST(LevelNames, TheFirstNameThatBeginsTheTextCounts) {
    EXPECT_EQ(Level_IdByName("hub2_extra"), 26);
    EXPECT_EQ(Level_IdByName("asphalt2"), 7);
    EXPECT_EQ(Level_IdByName("nowhere"), 0);
}
