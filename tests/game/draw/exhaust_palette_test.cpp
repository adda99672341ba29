// Blue fire: tests when the palettes of the exhaust flames turn blue.
#include "core/ids/game_mode.h"
#include "core/settings.h"
#include "game/draw/exhaust_palette.h"
#include "game/engine/driver.h"
#include "renderer/vram.h"
#include "tests/support/console_static.h"
#include "tests/support/fresh_game.h"

#include <gtest/gtest.h>

using namespace ids;

TEST(ExhaustPalette, IsBlueAtTheHighestSpeedOnly) {
    // Each colour has five bits each for red, green and blue, with red lowest. The blue fire swaps
    // red and blue and keeps green: Orange (31, 15, 0) becomes Sky (0, 15, 31).
    constexpr u16 Red = 0x801F, Orange = 0x81FF, Blue = 0xFC00, Sky = 0xFDE0;
    FreshGame fresh;
    GameState& game = Game();
    static Driver& player = Console_Static<Driver>();
    // The driver is static, so it may hold values from before.
    player = {};
    game.drivers[0] = &player;
    game.overlayIndex = Overlay::Race;
    Globals().loadStep = LoadStep::None;
    const u16 fire[16] = {0, Red, Orange};
    Vram_WriteRect(fire, 0, 0, 16, 1, 176, 256);
    Vram_WriteRect(fire, 0, 0, 16, 1, 464, 257);
    // Runs one update and returns the second colour of a palette. It also checks that the first
    // colour stays 0 and that the third changes together with the second.
    const auto second = [&](int x, int y) {
        ExhaustPalette_Update(game);
        u16 colours[16];
        Vram_ReadRect(colours, x, y, 16, 1);
        EXPECT_EQ(colours[0], 0);
        EXPECT_EQ(colours[2], colours[1] == Red ? Orange : Sky);
        return colours[1];
    };
    // The settings are global, so they are put back at the end for the tests that follow.
    const Settings before = g_settings;
    g_settings.blueFire = true;
    g_settings.keepReserveFire = false;
    EXPECT_EQ(second(176, 256), Red) << "no boost";
    player.reserves = 100;
    player.turboSpeed = 3000;
    EXPECT_EQ(second(176, 256), Red) << "a plain boost";
    player.turboSpeed = 7168;
    EXPECT_EQ(second(176, 256), Blue);
    EXPECT_EQ(second(464, 257), Blue) << "and it stays";
    game.gameMode = GameMode::LoadPending;
    player.reserves = 0;
    EXPECT_EQ(second(176, 256), Blue) << "nobody drives";
    game.gameMode = 0;
    // The turbo speed is still 7168: without reserves, speed alone gives no blue.
    EXPECT_EQ(second(464, 257), Red);
    player.reserves = 100;
    // The same reserves and speed gave blue with one player.
    game.playerCount = 2;
    EXPECT_EQ(second(176, 256), Red) << "all players share the palettes";
    g_settings = before;
}
