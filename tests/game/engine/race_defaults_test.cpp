/*
 * Checks the default race timers and the default seating of the eight drivers.
 */
#include "game/engine/race_defaults.h"
#include "tests/support/fresh_game.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <iterator>

TEST(RaceDefaults, TimersAndUnits) {
    // Five units at 600 give 3000, while a second argument of 3 lowers the rate to 500.
    EXPECT_EQ(Race_DefaultTimer(5, 2), 3000);
    EXPECT_EQ(Race_DefaultTimer(5, 3), 2500);
    EXPECT_EQ(Race_DefaultTimer(40, 1), 24000);
    EXPECT_EQ(Time_PerUnit(0), 384000);
}

TEST(RaceDefaults, NobodySitsInTwoSeats) {
    const FreshGame fresh;
    for (const i16 character : {0, 3, 7, 12}) {
        Driver_SetDefaultOrder(character);
        i16 seats[8];
        std::copy_n(Globals().characterIds, 8, seats);
        EXPECT_EQ(seats[0], character);
        EXPECT_TRUE(std::is_sorted(seats + 1, seats + 8));
        // Sorting comes after the order check and brings equal characters side by side, where
        // `adjacent_find` can see them.
        std::sort(std::begin(seats), std::end(seats));
        EXPECT_EQ(std::adjacent_find(std::begin(seats), std::end(seats)), std::end(seats));
    }
}
