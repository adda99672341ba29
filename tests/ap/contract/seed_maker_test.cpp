// Tests the seeds of the seed maker, for example that they can be played to their end.
#include "tests/ap/contract/seed_room.h"
#include <algorithm>
#include <gtest/gtest.h>

namespace {
// The copies in the pool plus the checks with a fixed item must come to one item for each check,
// or a placement couldn't fill the seed. A failed ASSERT leaves only this helper, so the loop in
// the test below still goes on to the next seed.
void expectPlayable(const seed::Made& made) {
    std::size_t items = 0;
    for (const seed::Item& item : made.pool) items += std::size_t(item.count);
    for (const seed::Check& check : made.checks) items += check.fixedItem != 0;
    ASSERT_EQ(items, made.checks.size());
    const std::vector<i64> locations = made.locations();
    // `locations` is ascending, so equal numbers stand side by side. The message is evaluated only
    // on failure, so the end iterator isn't dereferenced.
    ASSERT_TRUE(std::ranges::adjacent_find(locations) == locations.end()) << *std::ranges::adjacent_find(locations);
    const seed::Placement placement = seed::Place(made);
    EXPECT_EQ(placement.size(), made.checks.size());
}
}  // namespace

TEST(SeedMaker, SeedsCanBePlayedToTheirEnd) {
    expectPlayable(seed::Make(seed::Smallest()));
    for (u32 random = 1; random <= 30; ++random) {
        SCOPED_TRACE(random);
        expectPlayable(seed::Make(seed::Random(random)));
    }
}

TEST(SeedMaker, ARoomHoldsTheWholeSeed) {
    const seed::Made made = seed::Make(seed::Richest());
    ScriptedRoom room;
    seed::Seat(room, made, seed::Place(made));
    EXPECT_EQ(room.slot(1).missing.size(), made.checks.size());
    EXPECT_EQ(room.placed.size(), made.checks.size());
    EXPECT_EQ(room.slot(1).data["content_plan"]["checks"].size(), made.checks.size());
}
