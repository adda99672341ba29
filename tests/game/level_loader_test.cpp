// Loads and restarts levels of the test disc.
#include "core/ids/game_mode.h"
#include "core/ids/model.h"
#include "core/log.h"
#include "game/engine/mempack.h"
#include "game/level_loader.h"
#include "tests/support/running_game.h"

using namespace ids;

TEST_F(RunningGame, LoadsEveryLevelOfTheDisc) {
    for (i32 level = 0; level < LevelCount; ++level) {
        SCOPED_TRACE(level);
        go(level);
        const GameState& game = Game();
        ASSERT_EQ(game.levelId, level);
        ASSERT_TRUE(game.level);
        // The expected name and kind come from LevelTable, so these lines show that the loaded
        // level agrees with its row there.
        EXPECT_EQ(game.levelName, LevelTable[std::size_t(level)].file);
        EXPECT_EQ((game.gameMode & GameMode::Hub) != 0, LevelTable[std::size_t(level)].kind == LevelKind::Hub);
        EXPECT_EQ(game.playerCount, level == Level::MainMenu || level == Level::Scrapbook ? 4 : 1);
        for (int frame = 0; frame < 3; ++frame) ASSERT_TRUE(Game_RunPass());
    }
}

TEST_F(RunningGame, RestartsWithTheSameMemory) {
    go(Level::DustbowlGorge);
    // Taken before the three passes, so whatever these create has to be gone after a restart too.
    // Over 200 restarts even a small leak adds up.
    const i32 free = MemPack_FreeBytes(), bookmarks = Globals().currentMempack->bookmarkCount;
    const i32 instances = Pool_Of(PoolId::Instance).freeList.count;
    for (int frame = 0; frame < 3; ++frame) Game_RunPass();
    for (int restart = 0; restart < 200; ++restart) {
        // The request takes effect together with a covered transition, so both are set before the
        // game runs on.
        Globals().loadStep = LoadStep::RestartRequested;
        Globals().transitionLevel = Transition::Covered;
        runUntilReady();
    }
    EXPECT_EQ(Game().levelFrameCount, 0) << "recordings and rafts begin as at the first start";
    EXPECT_EQ(MemPack_FreeBytes(), free);
    EXPECT_EQ(Globals().currentMempack->bookmarkCount, bookmarks);
    EXPECT_EQ(Pool_Of(PoolId::Instance).freeList.count, instances);
}

TEST_F(RunningGame, ALevelThatIsRefusedLeavesNothingOfItsPodium) {
    constexpr i32 Bind = 7;
    GameState& game = Game();
    go(Level::DustbowlGorge);
    game.sceneWord = Model::Trophy;
    game.gameMode2 |= GameMode2::FreezePodium | GameMode2::AwardTrophy;
    // Without a level header this step refuses the level and asks for a change. The podium's model
    // and flags must be cleared, or they would still be set for the next level.
    Globals().levelHeader = nullptr;
    EXPECT_EQ(Level_LoadStep(game, Bind), LoadStep::ChangeRequested);
    EXPECT_EQ(game.sceneWord, 0);
    EXPECT_FALSE(game.gameMode2 & (GameMode2::FreezePodium | GameMode2::AwardTrophy));
}

TEST(LevelNames, TheFirstNameThatBeginsTheTextCounts) {
    // The text may go on after the name. A text that matches no name gives 0, which is also the id
    // of the first level.
    EXPECT_EQ(Level_IdByName("hub2_extra"), 26);
    EXPECT_EQ(Level_IdByName("asphalt2"), 7);
    EXPECT_EQ(Level_IdByName("nowhere"), 0);
}
