/*
 * Checks the table that gives host memory 24-bit tokens for use as links in GPU packets, and turns
 * tokens back into pointers. Ranges are registered first and get tokens from 0xF00000 downward;
 * lookups in both directions then go through the same table. The table is global, so the fixture
 * clears it before and after each test.
 */
#include "psx/gpu/link_bridge.h"

#include <gtest/gtest.h>

namespace {
class LinkBridge : public testing::Test {
protected:
    LinkBridge() { PsxBridge_Reset(); }
    ~LinkBridge() override { PsxBridge_Reset(); }
    // `a` is exactly as large as the whole token space, so a single range can use it up. Static
    // storage is needed, as 15 MB may not fit on the stack.
    static inline unsigned char a[0xF00000], b[256];
};
}  // namespace

TEST_F(LinkBridge, HandsOutTokensDownward) {
    u32 baseA = 0, baseB = 0;
    ASSERT_TRUE(PsxBridge_TryRegisterRange(a, 64, &baseA));
    ASSERT_TRUE(PsxBridge_TryRegisterRange(b, 1, &baseB));
    EXPECT_EQ(baseA, 0xF00000u - 64);
    EXPECT_EQ(baseB, baseA - 4) << "one byte takes four tokens";
    EXPECT_EQ(PsxBridge_TokenForHostPointer(a + 63), 0xF00000u - 1);
    EXPECT_EQ(PsxBridge_TokenForHostPointer(b), baseB);
    EXPECT_EQ(PsxBridge_FindRegion(a + 64), nullptr) << "the end belongs to no range";
    // The top byte of a packet's first word is its length; only the lower 24 bits are the token.
    EXPECT_EQ(PsxBridge_HostPointerForToken(0x09000000 | (baseA + 8)), a + 8) << "the length of the packet does not count";
    EXPECT_EQ(PsxBridge_HostPointerForToken(0x09FFFFFF), nullptr);
    EXPECT_EQ(PsxBridge_HostPointerForToken(0), nullptr);
    EXPECT_TRUE(PsxBridge_RangeIsRegistered(a + 60, 4));
    EXPECT_FALSE(PsxBridge_RangeIsRegistered(a + 60, 5));
    EXPECT_FALSE(PsxBridge_RangeIsRegistered(a, 0));
    EXPECT_FALSE(PsxBridge_IsRegistered(nullptr));
}

TEST_F(LinkBridge, RefusesWhatDoesNotFit) {
    EXPECT_FALSE(PsxBridge_TryRegisterRange(nullptr, 4));
    EXPECT_FALSE(PsxBridge_TryRegisterRange(a, 0));
    EXPECT_FALSE(PsxBridge_TryRegisterRange(a, 0xF00001));
    // On a 64-bit host the start is 2^64 - 3, and adding 8 gives 5, an end below the start.
    EXPECT_FALSE(PsxBridge_TryRegisterRange(reinterpret_cast<void*>(~std::uintptr_t(0) - 2), 8)) << "wraps around";
    ASSERT_TRUE(PsxBridge_TryRegisterRange(a, 0xF00000));
    EXPECT_FALSE(PsxBridge_TryRegisterRange(b, 1));
    PsxBridge_Reset();
    // 64 ranges use only 256 tokens, so the next one is refused for the number of ranges, not for
    // lack of tokens.
    for (int i = 0; i < 64; ++i) ASSERT_TRUE(PsxBridge_TryRegisterRange(a + 4 * i, 4));
    EXPECT_FALSE(PsxBridge_TryRegisterRange(b, 4));
    EXPECT_EQ(PsxBridge_TokenForHostPointer(a + 4 * 63), 0xF00000u - 64 * 4);
}

TEST_F(LinkBridge, EndsTheProgramWithAMessage) {
    EXPECT_DEATH(PsxBridge_RegisterRange("db0 prim", a, 0), "GPU link bridge failed to register db0 prim range start=0x[0-9a-f]+ size=0");
    // Registered in the parent process, so the child of the next check has a range to list in its
    // message.
    PsxBridge_RegisterRange("db0 prim", a, 16);
    EXPECT_DEATH(PsxBridge_TokenForHostPointer(b),
                 "has no token for host pointer 0x[0-9a-f]+ \\(caller 0x[0-9a-f]+\\); registered ranges:\n  0x[0-9a-f]+\\.\\.0x");
}
