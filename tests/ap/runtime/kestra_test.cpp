/*
 * Checks how a row of four crates is picked from the distances of all crates on a track, and why a
 * track is refused.
 */
#include "ap/runtime/kestra.h"

#include <gtest/gtest.h>
#include <vector>

TEST(KestraRow, IsFoundOnlyWhereFourCratesStandAloneAtTheBeginningOfALap) {
    // `distances` are measured to the finish. The row of crates must be in the lap's first eighth, from 5600 to 6400.
    constexpr i32 Lap = 6400;
    const struct {
        const char* what;
        // The result lists indices by falling distance: 5960, 5930, 5910 and 5900 are crates 4, 2,
        // 5 and 1. The limits show in the numbers: 5599 lies just outside the eighth, a row of
        // 5960 - 5859 = 101 is too long, and a crate 100 behind the row disturbs it while one 190
        // behind doesn't.
        std::vector<i32> distances;
        KestraRow::Refusal refusal;
        std::array<i32, 4> crates;
    } cases[] = {
        {"in the order of the lap", {100, 5900, 5930, 3000, 5960, 5910}, KestraRow::None, {4, 2, 5, 1}},
        {"side by side", {6000, 6000, 6000, 6000}, KestraRow::None, {0, 1, 2, 3}},
        {"another row far behind it", {5900, 5930, 5960, 5910, 5700, 5710}, KestraRow::None, {2, 1, 3, 0}},
        {"three", {5900, 5930, 5960, 5599}, KestraRow::TooFew, {}},
        {"too far apart", {5900, 5930, 5960, 5859}, KestraRow::TooLong, {}},
        {"a fifth one close behind", {5900, 5930, 5960, 5910, 5800}, KestraRow::NotAlone, {}},
    };
    for (const auto& c : cases) {
        const KestraRow row = KestraRow_Find(c.distances, Lap);
        EXPECT_EQ(row.refusal, c.refusal) << c.what;
        EXPECT_EQ(row.crates, c.crates) << c.what;
    }
    EXPECT_EQ(KestraRow_Find({}, 0).refusal, KestraRow::NoTrack);
}
