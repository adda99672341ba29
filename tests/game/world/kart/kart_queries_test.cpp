#include "core/ids/game_mode.h"
#include "game/engine/fixed_math.h"
#include "game/engine/formats/frame_reader.h"
#include "game/world/kart/kart_queries.h"
#include "tests/support/fresh_game.h"
#include <gtest/gtest.h>

using namespace ids;

namespace {
TEST(KartQueries, SignedBitsAcrossWords) {
    const u32 words[] = {0x00000007, 0xF0000000 | 0x01800000};  // counted from the highest bit: bits 29 to 35 are 1, the next eight bits are 0x18
    u32 cursor = 29;
    i32 value = 100;
    EXPECT_EQ(Bits_ReadSigned(words, cursor, 6, 10, value), 100 + 10 - 1);  // seven bits that are all 1 mean -1
    EXPECT_EQ(cursor, 36u);
    EXPECT_EQ(Bits_ReadSigned(words, cursor, 7, 10, value), 0x18);
    EXPECT_EQ(value, 0x18);
}
}  // namespace
