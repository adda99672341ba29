/*
 * Builds saved native states by hand and checks that a bad one is refused without changing the
 * gamepads. Each refused block differs in one respect from the good one at the end, whose buttons
 * must then arrive in port 2.
 */
#include "psx/pad/pad_port.h"
#include "states/native_state.h"

#include <cstring>
#include <gtest/gtest.h>
#include <vector>

namespace {
// The head's 52 bytes are 13 words: magic, version, whole size and number of entries, then room
// for three entries of id, offset and size.
constexpr u32 Head = 52, Input = 0x54504E49;

std::vector<u8> block(std::initializer_list<u32> words, std::size_t size) {
    std::vector<u8> bytes(size);
    std::memcpy(bytes.data(), words.begin(), words.size() * 4);
    return bytes;
}
}  // namespace

TEST(NativeState, RestoresOrRefusesAsAWhole) {
    constexpr u32 Magic = 0x534B4556, Size = Head + PadSnapshotSize;
    Pad_ResetPort(2);
    PadSnapshot pads;
    Pad_Snapshot(pads);
    pads.states[2].buttons = 0x1234;
    const auto restore = [&](std::initializer_list<u32> words) {
        std::vector<u8> bytes = block(words, Size);
        std::memcpy(bytes.data() + Head, &pads, sizeof pads);
        return NativeState_Restore(bytes);
    };
    EXPECT_TRUE(NativeState_Restore(block({Magic, 1, Head, 0}, Head)));
    EXPECT_FALSE(restore({Magic, 2, Size, 1, Input, Head, PadSnapshotSize}));
    EXPECT_FALSE(restore({Magic, 1, Size + 1, 1, Input, Head, PadSnapshotSize}));
    EXPECT_FALSE(restore({Magic, 1, Size, 4, Input, Head, PadSnapshotSize}));
    EXPECT_FALSE(restore({Magic, 1, Size, 1, Input, Head, PadSnapshotSize - 1}));
    EXPECT_FALSE(restore({Magic, 1, Size, 1, Input, Head + 1, PadSnapshotSize}));
    // This offset is 16 below 2^32, so a sum of offset and size in 32 bits would wrap round and
    // look small.
    EXPECT_FALSE(restore({Magic, 1, Size, 1, Input, 0xFFFFFFF0, PadSnapshotSize}));
    // The first entry is good and the second unknown. The buttons must stay at 0xFFFF, which shows
    // that the first was not applied before the second was refused.
    EXPECT_FALSE(restore({Magic, 1, Size, 2, Input, Head, PadSnapshotSize, 0x3F3F3F3F, Head, 0}));
    EXPECT_EQ(g_padPorts[2].state.buttons, 0xFFFF);
    EXPECT_TRUE(restore({Magic, 1, Size, 1, Input, Head, PadSnapshotSize}));
    EXPECT_EQ(g_padPorts[2].state.buttons, 0x1234);
    Pad_ResetPort(2);
}
