#include "core/ids/game_mode.h"
#include "game/engine/fixed_math.h"
#include "game/engine/formats/frame_reader.h"
#include "game/world/kart/kart_queries.h"
#include "tests/support/fresh_game.h"
#include <gtest/gtest.h>

using namespace ids;

namespace {
TEST(KartQueries, ModeBits) {
    const struct {
        u32 modes, modes2, bit;
    } cases[] = {{GameMode::Arcade, 0, 2},
                 {GameMode::Adventure | GameMode::Relic, 0, 8},
                 {GameMode::Battle | GameMode::Crystal, 0, 64},
                 {GameMode::Adventure, GameMode2::TokenRace, 16},
                 {GameMode::Arcade | GameMode::Cup, GameMode2::ArcadeCup, 4},
                 {GameMode::Hub | GameMode::Adventure, 0, 1},
                 {GameMode::Hub | GameMode::LoadPending, 0, 0}};
    for (const auto& c : cases) EXPECT_EQ(GameMode_ToModeBit(c.modes, c.modes2), c.bit) << std::hex << c.modes;
}

TEST(KartQueries, MaskGroups) {
    const struct {
        u32 mask;
        i32 kind, index;
    } cases[] = {{1, 1, -1}, {1 << 14, 2, -1}, {1 << 2, 4, 1}, {0xE, 7, -1}, {1 << 8, 3, 4}, {0x30, 6, -1}, {1 << 9, 5, 0}, {0x600, 8, -1}, {0, 0, -1}};
    for (const auto& c : cases) {
        const MaskClass found = Mask_Classify15(c.mask, 7);
        EXPECT_EQ(found.kind, c.kind) << c.mask;
        EXPECT_EQ(found.index, c.index) << c.mask;
    }
}

TEST(KartQueries, SignedBitsAcrossWords) {
    const u32 words[] = {0x00000007, 0xF0000000 | 0x01800000};  // 8 bits from bit 29: 0x7F..., then more
    u32 cursor = 29;
    i32 value = 100;
    EXPECT_EQ(Bits_ReadSigned(words, cursor, 6, 10, value), 100 + 10 - 1);  // seven ones
    EXPECT_EQ(cursor, 36u);
    EXPECT_EQ(Bits_ReadSigned(words, cursor, 7, 10, value), 0x18);
    EXPECT_EQ(value, 0x18);
}
}  // namespace
