/*
 * Checks how ticks, 960 to the second, become text and how lap times are stored per driver
 * together with their digits.
 */
#include "game/engine/game_globals.h"
#include "game/engine/lap_times.h"
#include "game/engine/race_time.h"

#include <gtest/gtest.h>
#include <string>

TEST(RaceTime, IsShownInMinutesSecondsAndHundredths) {
    // Fractions are cut off, not rounded: 959 ticks are 99.9 hundredths and show as 99. Negative
    // times show as zero.
    const struct {
        i32 ticks;
        const char* text;
    } cases[] = {{0, "0:00:00"}, {959, "0:00:99"}, {960 * 83 + 432, "1:23:45"}, {575999, "9:59:99"}, {576000, "10:00:00"}, {INT32_MAX, "37282:42:13"},
                 {-5, "0:00:00"}};
    for (const auto& c : cases) EXPECT_STREQ(Time_FormatRaceTime(c.ticks), c.text);
}

TEST(RaceTime, TableKeepsWhatFitsAndNothingElse) {
    Game().race = {};
    LapTimes_Set(6, 960 * 83 + 432, 1);
    LapTimes_Set(9, 77, 7);
    // Each pair is just outside 10 entries or 8 drivers.
    for (const auto& [index, driver] : {std::pair{10, 0}, {0, 8}, {-1, 0}, {0, -1}}) {
        LapTimes_Set(index, 5, driver);
        EXPECT_EQ(LapTimes_Get(index, driver), 0);
    }
    EXPECT_EQ(LapTimes_Get(6, 1), 960 * 83 + 432);
    EXPECT_EQ(LapTimes_Get(9, 7), 77);
    const u8 digits[] = {1, 2, 3, 4, 5};
    for (int i = 0; i < 5; ++i) EXPECT_EQ(Game().race.timeDigits[1][6][i], digits[i]);
}
