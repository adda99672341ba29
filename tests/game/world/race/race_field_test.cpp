#include "game/world/race/race_field.h"

#include <gtest/gtest.h>
#include <set>

TEST(RaceField, EverybodyElseRaces) {
    i16 seats[8] = {3};
    Field_SeatEverybodyElse(seats);
    EXPECT_EQ(std::vector<i16>(seats, seats + 8), (std::vector<i16>{3, 0, 1, 2, 4, 5, 6, 7}));
    seats[0] = 12;
    Field_SeatEverybodyElse(seats);
    EXPECT_EQ(std::vector<i16>(seats, seats + 8), (std::vector<i16>{12, 0, 1, 2, 3, 4, 5, 6}));
    u32 rng[2] = {1, 2};
    Field_Shuffle(seats, rng);
    EXPECT_EQ(seats[0], 12);
    EXPECT_EQ(std::set<i16>(seats, seats + 8).size(), 8u);
}

TEST(RaceField, ExtrasHaveNoModelInThePlayersPack) {
    EXPECT_EQ(Field_Extras({7, 9, 3, 12}, 3), (std::vector<i32>{9, 12}));
    EXPECT_EQ(Field_Extras({7, 9, 3, 12}, 12), (std::vector<i32>{7, 9}));
}

TEST(RaceField, AGuestTakesThePlaceThatIsMissedLeast) {
    const struct {
        std::vector<i32> field;
        i32 guest;
        std::vector<i32> with;
    } cases[] = {{{1, 2, 9}, 4, {1, 2, 4}},                 // a standard racer replaces the last opponent
                 {{1, 2, 9}, 10, {1, 10, 9}},               // an extra racer replaces the last standard racer
                 {{8, 1, 9, 11, 2}, 10, {8, 1, 9, 10, 2}},  // an extra racer replaces the last of three extras
                 {{1, 2, 9}, 9, {1, 2, 9}},                 // the guest is already in the field
                 {{1, 2, 9}, 0, {1, 2, 9}},                 // the guest is the player
                 {{1, 2, 9}, -1, {1, 2, 9}}};
    for (const auto& c : cases) {
        std::vector<i32> field = c.field;
        Field_SeatGuest(field, c.guest, 0);
        EXPECT_EQ(field, c.with) << c.guest;
    }
}

TEST(RaceField, NobodyIsHisOwnRival) {
    i32 field[5] = {0, 1, 9, 10, 15};
    EXPECT_EQ(Field_StandIn(field, 3), -1);
    EXPECT_EQ(Field_StandIn(field, 9), 2);
    EXPECT_EQ(field[2], 2);
    EXPECT_EQ(Field_StandIn(field, 15), 4);
    EXPECT_EQ(field[4], 3);
}
