/*
 * Checks how a requested level and queued mode changes reach the game state. A request leaves its
 * argument in `pendingModeArg`, and applying that argument enters the level and drops the pause
 * and its menu.
 */
#include "game/engine/loading/level_request.h"

#include "core/ids/game_mode.h"
#include "core/ids/level.h"
#include "menu/menu.h"
#include "tests/support/console_static.h"
#include "tests/support/fresh_game.h"

#include <gtest/gtest.h>

using namespace ids;

TEST(LevelRequest, APausedRaceLeavesNoPauseToTheNextLevel) {
    const FreshGame fresh(1, Level::MarlinBay, GameMode::Arcade | GameMode::Paused);
    GameGlobals& g = Globals();
    static GameMenu& menu = Console_Static<GameMenu>();
    g.activeMenu = &menu;
    g.transitionTarget = 5;
    ApLevel_RequestLoad(Level::DustbowlGorge);
    EXPECT_EQ(g.transitionTarget, -1);
    ApLevel_ApplyModeChange(g.pendingModeArg);
    EXPECT_EQ(Game().levelId, Level::DustbowlGorge);
    EXPECT_EQ(Game().previousLevelId, Level::MarlinBay);
    EXPECT_FALSE(Game().gameMode & GameMode::AnyPause);
    EXPECT_FALSE(g.activeMenu);
}

TEST(LevelRequest, ModesAreChangedOnce) {
    const FreshGame fresh(1, Level::MarlinBay, GameMode::Adventure | GameMode::Relic);
    Globals().pendingModeSet = GameMode::Cup;
    Globals().pendingModeClear = GameMode::Relic;
    Game_ApplyPendingModes();
    EXPECT_EQ(Game().gameMode, GameMode::Adventure | GameMode::Cup);
    // Sets the mode back by hand, so that a change still queued would show: Cup would return with
    // the second call.
    Game().gameMode = GameMode::Adventure;
    Game_ApplyPendingModes();
    EXPECT_EQ(Game().gameMode, GameMode::Adventure) << "the next race has its own";
}
