/*
 * Pins the exact output of the game's random generators and the limits of `GameRng_Range`. Each
 * generator has its own state and formula.
 */
#include "game/engine/game_globals.h"
#include "game/engine/random.h"

#include <gtest/gtest.h>

// Recorded runs depend on these numbers.
TEST(Random, EachGeneratorKeepsItsSequence) {
    u32 state[2] = {0x11223344, 0x55667788};
    EXPECT_EQ(GameRng_Step(state), 0x03F8A69Au);
    // The state moves down by 8 bits, and the low byte 0x88 of the second word comes in on top.
    EXPECT_EQ(state[0], 0x88112233u);

    EXPECT_EQ(MenuRng_StepValue(0), 13849);
    EXPECT_EQ(MenuRng_StepValue(13849), (13849u * 25173 + 13849) % 65536);

    Rand_Seed(1);
    EXPECT_EQ(Rand_Next(), 16838);
    // The seed is now 2524885223. Its upper half is 38526, and without the top bit that leaves
    // 5758.
    EXPECT_EQ(Rand_Next(), 5758);
    EXPECT_EQ(Rand_GetSeed(), 2524885223u);

    Globals().soundRandom = 9;
    // 9 rotated right by three bits is 0x20000001.
    EXPECT_EQ(SoundRng_Next(), 0x20000001u * 5 + 1);
}

TEST(Random, RangeStaysBelowItsEnd) {
    Game().rngState[0] = 1;
    Game().rngState[1] = 2;
    EXPECT_EQ(GameRng_Range(0), 0);
    u32 seen = 0;
    for (int i = 0; i < 2000; ++i) {
        const i32 value = GameRng_Range(6);
        ASSERT_TRUE(value >= 0 && value < 6);
        seen |= 1u << value;
        const i32 wide = GameRng_Range(1000000);
        ASSERT_TRUE(wide >= 0 && wide < 1000000);
    }
    EXPECT_EQ(seen, 0x3Fu);
}
