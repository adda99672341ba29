/*
 * Writes drawing packets into a small block of registered memory and checks their words, their
 * links and how far the arena's cursor moves. A packet starts with a word that holds its length in
 * the top byte and the link to the next packet below it, then come command, colours and positions.
 * The last test covers how the buffers behind such packets are bounded.
 */
#include "game/engine/picture/prims.h"
#include "game/engine/view/frame_buffers.h"
#include "psx/gpu/link_bridge.h"
#include "tests/support/console_static.h"

#include <gtest/gtest.h>

namespace {
class Prims : public testing::Test {
protected:
    // The bridge has to know the memory before a packet is written, because packets link to each
    // other by token and not by host pointer.
    Prims() {
        PsxBridge_Reset();
        PsxBridge_RegisterRange("packets", memory, sizeof memory);
        arena.cursor = memory;
    }
    ~Prims() override { PsxBridge_Reset(); }

    void expectPacket(const std::vector<u32>& words) {
        EXPECT_EQ(std::vector<u32>(memory, memory + words.size()), words);
        EXPECT_EQ(arena.cursor.get(), memory + words.size());
        EXPECT_EQ(PsxBridge_HostPointerForToken(entry), memory);
    }

    // This memory is shared by the tests and keeps its old words, so a test has to compare what it
    // has just written.
    static inline u32 (&memory)[64] = Console_Static<u32[64]>();
    PrimArena arena{};
    u32 entry = OtEnd;
};
}  // namespace

TEST_F(Prims, WritePacketsOfTheirKind) {
    Prim_AddPolyF4(arena, &entry, 0xFF112233, 1, 2, 3, 4);
    expectPacket({0x05FFFFFF, 0x28112233, 1, 2, 3, 4});
    arena.cursor = memory, entry = OtEnd;
    // The top byte of the first colour gives way to the command, 0x38 here, and the later colours
    // lose theirs.
    Prim_AddPolyG4(arena, &entry, 0xFF112233, 1, 0xFF000002, 2, 0xFF000003, 3, 0xFF000004, 4);
    expectPacket({0x08FFFFFF, 0x38112233, 1, 2, 2, 3, 3, 4, 4});
    arena.cursor = memory, entry = OtEnd;
    Prim_AddPolyG3(arena, &entry, 0x112233, 1, 0xFF000002, 2, 3, 3);
    expectPacket({0x06FFFFFF, 0x30112233, 1, 2, 2, 3, 3});
}

TEST_F(Prims, LinkInFrontOfTheEntrysList) {
    const u32 first = Prim_AddPolyF4(arena, &entry, 0, 0, 0, 0, 0);
    const u32 second = Prim_AddPolyF4(arena, &entry, 0, 0, 0, 0, 0);
    EXPECT_EQ(entry, second);
    // A flat quad takes six words, so word 6 is the second packet's head: length 5 and the link to
    // the first.
    EXPECT_EQ(memory[6], first | 5u << 24);
}

TEST_F(Prims, TurnAnIconAgainstTheClock) {
    IconEntry icon{};
    TextureLayout& t = icon.layout;
    t.u1 = t.u3 = 20, t.v2 = t.v3 = 10;
    // The icon is 20 wide and 10 high. One turn brings its top left corner to the bottom left of a
    // box 20 high, hence y = 20.
    constexpr u32 TopLeftLiesAt[] = {0, 20 << 16, 20 | 10 << 16, 10};  // after 0 to 3 quarter turns, as x + 65536 y
    for (u32 turns = 0; turns < 4; ++turns) {
        arena.cursor = memory, arena.limit = arena.end = memory + 64, entry = OtEnd;
        Prim_AddRotatedSprite(&icon, 0, 0, arena, &entry, 0, 4096, turns);
        EXPECT_EQ(memory[2], TopLeftLiesAt[turns]) << turns;
    }
}

TEST(FrameBuffers, KeepAMarginForPackets) {
    static auto& memory = Console_Static<char[1024]>();
    PrimArena arena{};
    PrimBuffer_Set(arena, memory, 1023);
    EXPECT_EQ(arena.cursor.as<char>(), memory);
    // 1023 bytes are rounded down to whole words, 1020, and the limit lies another 256 bytes
    // earlier.
    EXPECT_EQ(arena.end.as<char>(), memory + 1020);
    EXPECT_EQ(arena.limit.as<char>(), memory + 1020 - 256);
    OrderingBuffer buffer{};
    ArenaBuffer_Set(buffer, memory, 64);
    EXPECT_EQ(buffer.cursor.as<char>(), memory);
    EXPECT_EQ(buffer.end.as<char>(), memory + 64);
}
