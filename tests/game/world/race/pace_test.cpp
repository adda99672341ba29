/*
 * Checks that computer karts get faster with each source of difficulty: the option, the difficulty
 * from the menu, the races of a cup and the cheat. Each probe writes its inputs and runs the setup
 * again.
 */
#include "game/world/race/pace_and_grid.h"

#include "core/ids/game_mode.h"
#include "core/ids/level.h"
#include "core/settings.h"
#include "game/engine/formats/nav_path.h"
#include "tests/support/fresh_game.h"

#include <gtest/gtest.h>

using namespace ids;

TEST(Pace, RisesWithEveryChoiceOfTheOptions) {
    const FreshLevel game(1, Level::DustbowlGorge, GameMode::Arcade);
    const i32 chosen = g_settings.aiDifficulty;
    const auto pace = [](i32 difficulty) {
        g_settings.aiDifficulty = difficulty;
        Race_SetupPaceAndGrid(Game());
        return Robot_RaceChase().table[0].slowDown;  // speed of a computer kart that is too far ahead, relative to the player's
    };
    i32 last = INT16_MIN;
    for (const i32 difficulty : {80, 160, 240, 320, 640}) {
        EXPECT_GT(pace(difficulty), last) << difficulty;
        last = pace(difficulty);
    }
    const i32 hard = pace(240);
    Game().difficulty = 240;
    // A difficulty set in the game outweighs the option: 80 now gives the pace of 240.
    EXPECT_EQ(pace(80), hard) << "as chosen in the menu";
    Game().difficulty = 0;
    Game().gameMode2 = GameMode2::ArcadeCup;
    const i32 firstOfCup = pace(160);
    Game().cupRaceIndex = 3;
    EXPECT_GT(pace(160), firstOfCup) << "a cup gets harder with each race";
    Game().gameMode2 = GameMode2::CheatSuperHard;
    EXPECT_GT(pace(240), hard);
    // At the highest choice the cheat adds nothing.
    EXPECT_EQ(pace(640), last);
    Game().gameMode2 = 0;
    // The settings are global and would otherwise keep 640 for later tests.
    g_settings.aiDifficulty = chosen;
}
