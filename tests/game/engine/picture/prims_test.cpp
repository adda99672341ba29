#include "game/engine/picture/prims.h"
#include "game/engine/view/frame_buffers.h"
#include "psx/gpu/link_bridge.h"

#include <gtest/gtest.h>

namespace {
class Prims : public testing::Test {
protected:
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

    static inline u32 memory[64];
    PrimArena arena{};
    u32 entry = OtEnd;
};
}  // namespace

TEST_F(Prims, WritePacketsOfTheirKind) {
    Prim_AddPolyF4(arena, &entry, 0xFF112233, 1, 2, 3, 4);
    expectPacket({0x05FFFFFF, 0x28112233, 1, 2, 3, 4});
    arena.cursor = memory, entry = OtEnd;
    Prim_AddPolyG4(arena, &entry, 0xFF112233, 1, 0xFF000002, 2, 0xFF000003, 3, 0xFF000004, 4);
    expectPacket({0x08FFFFFF, 0x38112233, 1, 2, 2, 3, 3, 4, 4});
    arena.cursor = memory, entry = OtEnd;
    Prim_AddPolyG3(arena, &entry, 0x112233, 1, 0xFF000002, 2, 3, 3);
    expectPacket({0x06FFFFFF, 0x30112233, 1, 2, 2, 3, 3});
    arena.cursor = memory, entry = OtEnd;
    Prim_AddPolyF3TopRow(arena, &entry, 0x112233, -1, 5, 0x00070006);
    expectPacket({0x04FFFFFF, 0x20112233, 0xFFFF, 5, 0x00070006});
}

TEST_F(Prims, LinkInFrontOfTheEntrysList) {
    const u32 first = Prim_AddPolyF4(arena, &entry, 0, 0, 0, 0, 0);
    const u32 second = Prim_AddPolyF4(arena, &entry, 0, 0, 0, 0, 0);
    EXPECT_EQ(entry, second);
    EXPECT_EQ(memory[6], first | 5u << 24);
}

TEST_F(Prims, SpritesEndAtLine165) {
    const IconEntry icon = {"", 0, {10, 20, 0x7800, 26, 20, 0x6A, 10, 52, 26, 52}};  // 16 x 32
    arena.limit = std::end(memory);
    const struct {
        i32 y, scale;
        u32 top, bottom, lastV;
    } cases[] = {{100, 4096, 100, 132, 52}, {149, 4096, 149, 165, 36}, {133, 8192, 133, 165, 36}, {170, 4096, 165, 165, 20}};
    for (const auto& c : cases) {
        arena.cursor = memory, entry = OtEnd;
        Prim_AddSpriteFT4(&icon, 7, c.y, arena, &entry, 2, c.scale, 0x112233);
        EXPECT_EQ(memory[1], 0x2E112233u);
        EXPECT_EQ(memory[2], c.top << 16 | 7);
        EXPECT_EQ(memory[5] >> 16, 0x2Au);  // blend mode 1
        EXPECT_EQ(memory[6] >> 16, c.bottom);
        EXPECT_EQ(memory[7] >> 8 & 0xFF, c.lastV);
    }
    Prim_AddSpriteFT4(nullptr, 0, 0, arena, &entry, 0, 4096, 0);
    EXPECT_EQ(arena.cursor.get(), memory + 10);
}

TEST_F(Prims, GridQuadsPickTheirRowsAndKeepTexturesInside) {
    GridQuadScratch s{0x808080, 10, 20, 30, 31, 1, {0xAAAA0000, 0xBBBB0000, 0, 0}, {}};
    for (u32 row = 0; row < 3; ++row)
        for (u32 column = 0; column < 9; ++column) s.cell[row][column] = row << 20 | row << 4 | column;  // y = 16 x row, x = 16 x row + column
    EXPECT_EQ(Prim_AddGridQuadFT4RowsC(s, memory, &entry, 4, 8), memory + 10);
    // u = min(x, 30) + 10 - 1, v = min(y, 31) + 20
    const std::vector<u32> expected{0x09FFFFFF, 0x2C808080, 0x00000001, 0xAAAA140A, 0x00000002, 0xBBBB140B, 0x00100011, 0x33270000 >> 16, 0x00200022, 0x241B};
    EXPECT_EQ(std::vector<u32>(memory, memory + 10), expected);
}

TEST(FrameBuffers, KeepAMarginForPackets) {
    static char memory[1024];
    PrimArena arena{};
    PrimBuffer_Set(arena, memory, 1023);
    EXPECT_EQ(arena.cursor.as<char>(), memory);
    EXPECT_EQ(arena.end.as<char>(), memory + 1020);
    EXPECT_EQ(arena.limit.as<char>(), memory + 1020 - 256);
    OrderingBuffer buffer{};
    ArenaBuffer_Set(buffer, memory, 64);
    EXPECT_EQ(buffer.cursor.as<char>(), memory);
    EXPECT_EQ(buffer.end.as<char>(), memory + 64);
}
