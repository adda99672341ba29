/*
 * Feeds combinations of mode flags and player counts to GameMode_Classify and compares the kind it
 * returns with a table.
 */
#include "core/ids/game_mode.h"
#include "game/engine/game_mode.h"

#include <gtest/gtest.h>

using namespace ids;

TEST(GameModes, AreClassedForCustomTracks) {
    // The player count can change the answer: Relic is a relic race for one player but counts as
    // Arcade for two, and no flags at all mean Arcade only in the row with two players. Counts of
    // 0 and 5 give None even for plain Arcade.
    const struct {
        u32 mode, mode2;
        i32 players, kind;
    } cases[] = {
        {GameMode::Arcade, 0, 1, ModeKind::Arcade},
        {GameMode::Arcade, GameMode2::ArcadeCup, 1, ModeKind::None},
        {GameMode::Arcade | GameMode::Cup, 0, 1, ModeKind::None},
        {GameMode::TimeTrial, 0, 1, ModeKind::TimeTrial},
        {GameMode::TimeTrial | GameMode::Adventure, 0, 1, ModeKind::None},
        {GameMode::Relic, 0, 1, ModeKind::RelicRace},
        {GameMode::Relic, 0, 2, ModeKind::Arcade},
        {GameMode::Relic | GameMode::Arcade, 0, 1, ModeKind::Arcade},
        {0, 0, 1, ModeKind::None},
        {0, 0, 2, ModeKind::Arcade},
        {GameMode::Battle, 0, 2, ModeKind::None},
        {GameMode::Arcade, 0, 0, ModeKind::None},
        {GameMode::Arcade, 0, 5, ModeKind::None},
    };
    for (const auto& c : cases) EXPECT_EQ(GameMode_Classify(c.mode, c.mode2, c.players), c.kind) << std::hex << c.mode << ' ' << c.players;
}
