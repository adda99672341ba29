/*
 * Checks which cheats act on a kart and in which game modes. Cheats are bits of gameMode2;
 * Cheats_Step applies them to one driver, while Cheats_IsOn also weighs the game mode.
 */
#include "core/ids/game_mode.h"
#include "core/ids/geometry.h"
#include "core/ids/kart.h"
#include "game/engine/driver.h"
#include "game/world/race/cheats.h"
#include "tests/support/fresh_game.h"

#include <gtest/gtest.h>

using namespace ids;

namespace {
Driver kart() {
    Driver driver{};
    // Set explicitly, so that the test does not rely on a zeroed weaponKind meaning empty hands.
    driver.weaponKind = Weapon::None;
    return driver;
}
}  // namespace

TEST(Cheats, FillTheHandsOfPlayers) {
    const FreshLevel game(1, Level::DustbowlGorge, GameMode::Arcade);
    Game().gameMode2 = GameMode2::CheatInfiniteMasks | GameMode2::CheatMaxQuenna | GameMode2::CheatSuperEngine;
    Driver player = kart(), robot = kart();
    robot.kartFlags = KartFlag::ComputerDriven;
    Game().startCountdown = 100;
    Cheats_Step(player);
    EXPECT_EQ(player.weaponKind, Weapon::None) << "not before the start";
    Game().startCountdown = 0;
    // Both karts get the same step and differ only in the ComputerDriven flag, so that flag alone
    // must keep the robot's hands empty.
    for (Driver* const driver : {&player, &robot}) Cheats_Step(*driver);
    EXPECT_EQ(player.weaponKind, Weapon::Mask);
    EXPECT_EQ(player.fruitCount, 10);
    EXPECT_GT(player.superEngineTicks, 0);
    EXPECT_EQ(robot.weaponKind, Weapon::None);
    player.weaponKind = Weapon::Bomb;  // as if the bomb came from a weapon crate: the cheat must not replace it
    Cheats_Step(player);
    EXPECT_EQ(player.weaponKind, Weapon::Bomb);
}

TEST(Cheats, SomeWorkNotEverywhere) {
    // The modes that block a cheat differ from cheat to cheat: Adventure stops the bombs but lets
    // the turbo pads work.
    const struct {
        u32 mode, cheat;
        bool works;
    } cases[] = {{GameMode::Arcade, GameMode2::CheatInfiniteBombs, true},
                 {GameMode::Adventure, GameMode2::CheatInfiniteBombs, false},
                 {GameMode::TimeTrial, GameMode2::CheatSuperTurboPads, false},
                 {GameMode::Adventure, GameMode2::CheatSuperTurboPads, true},
                 {GameMode::TimeTrial, GameMode2::CheatIcyTracks, true}};
    for (const auto& c : cases) {
        const FreshLevel game(1, Level::DustbowlGorge, c.mode);
        Game().gameMode2 = c.cheat;
        EXPECT_EQ(Cheats_IsOn(c.cheat), c.works) << std::hex << c.cheat << " in " << c.mode;
    }
    // These checks rely on the last row of the table, which leaves CheatIcyTracks set. Another
    // last row would break them.
    EXPECT_NE(Cheats_TerrainFor(Terrain::Track), Terrain::Track);
    EXPECT_EQ(Cheats_TerrainFor(Terrain::Water), Terrain::Water);
    Game().gameMode2 = 0;
    EXPECT_EQ(Cheats_TerrainFor(Terrain::Track), Terrain::Track);
}
