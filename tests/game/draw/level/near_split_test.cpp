#include "game/draw/level/near_split.h"

#include "game/draw/level/block_points.h"
#include "game/engine/view/view_setup.h"
#include "psx/gpu/link_bridge.h"
#include "tests/support/fresh_game.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <gtest/gtest.h>
#include <set>

namespace {
struct Point {
    double x, y;
};
constexpr Point Places[9] = {{0, 0}, {2, 0}, {0, 2}, {2, 2}, {1, 0}, {0, 1}, {1, 1}, {2, 1}, {1, 2}};

bool covers(const u8 (&triangle)[3], const Point& p) {
    const auto side = [&](int i) {
        const Point &a = Places[triangle[i]], &b = Places[triangle[(i + 1) % 3]];
        return (b.x - a.x) * (p.y - a.y) - (b.y - a.y) * (p.x - a.x);
    };
    return side(0) > 0 && side(1) > 0 && side(2) > 0;  // true inside the triangle, whose corners are in clockwise order on the screen
}

u32 pointsDrawn(const SplitShape& shape) {
    u32 points = 0;
    for (int i = 0; i < shape.count; ++i) {
        const auto& [point, triangles, quarter] = shape.piece[i];
        points |= 1u << point[1] | 1u << point[2];
        if (triangles & Triangles::First) points |= 1u << point[0];
        if (triangles & Triangles::Second) points |= 1u << point[3];
    }
    return points;
}

int layersAt(const SplitShape& shape, const Point& p) {
    int layers = 0;
    for (int i = 0; i < shape.count; ++i) {
        const auto& q = shape.piece[i].point;
        if (shape.piece[i].triangles & Triangles::First) layers += covers({q[0], q[1], q[2]}, p);
        if (shape.piece[i].triangles & Triangles::Second) layers += covers({q[1], q[3], q[2]}, p);
    }
    return layers;
}
}  // namespace

TEST(SplitShapes, CoverTheQuadOnceAndDivideOnlyEdgesWithANearEnd) {
    static constexpr u8 Edges[4][3] = {{0, 1, 4}, {0, 2, 5}, {1, 3, 7}, {2, 3, 8}};
    for (const auto* shapes : {&InQuarters, &InHalves})
        for (u32 near = 1; near < 16; ++near) {
            const SplitShape& shape = (*shapes)[near];
            for (double x = 0.0371; x < 2; x += 0.0913)
                for (double y = 0.0533; y < 2; y += 0.0817) ASSERT_EQ(layersAt(shape, {x, y}), 1) << near << ": " << x << ", " << y;
            for (const auto& [a, b, middle] : Edges) {
                const bool divided = pointsDrawn(shape) >> middle & 1;
                EXPECT_TRUE(!divided || near >> a & 1 || near >> b & 1) << near;
            }
        }
}

// A quad close to the camera. Each of its smallest pieces has a different texture.
class NearSplit : public ::testing::Test {
protected:
    static constexpr u32 PacketBytes = 0x8000, CellCount = 32;

    void SetUp() override {
        for (u32 i = 0; i < CellCount; ++i) m_cells[i] = {u8(i), 0, 0, u8(i), 1, TexturePageOpaque, u8(i), 2, u8(i), 3};
        PsxBridge_Reset();
        PsxBridge_RegisterRange("packets", m_memory, PacketBytes);
        *m_memory = OtEnd;
        m_arena.start = m_memory + 1;

        CameraView view = {};
        view.width = 512;
        view.height = 216;
        view.projectionDistance = 256;
        for (int i = 0; i < 3; ++i) view.matrix.m[i][i] = 4096;
        Camera_LoadViewState(view);
        m_scratch.subUvTable = m_cells;
        m_scratch.quadOrient = m_scratch.blockFlags = 0;
        m_scratch.lodDistance[4] = 640;
        m_scratch.lodDistance[5] = 320;
        placeQuad({300, 300, 300, 300});
    }
    void TearDown() override { PsxBridge_Reset(); }

    void placeQuad(const i16 (&depth)[4]) {
        for (int i = 0; i < 4; ++i) {
            ProjVertex& corner = m_scratch.block[0].vertex[i];
            corner = {};
            corner.position = {i16(i & 1 ? 64 : -64), i16(i & 2 ? 64 : -64), depth[i]};
            Edge_Split(corner, corner, corner);  // also projects the middle, which here is the corner itself
        }
    }

    using Used = std::pair<int, std::size_t>;  // textures that the drawn pieces use: number of the first one, and how many there are
    Used cellsUsed(const SplitFamily& family) {
        m_arena.cursor = m_arena.start;
        m_arena.count = 0;
        NearSplit_Draw({m_arena, family, m_memory, false, false}, Quad_Of(m_scratch.block[0], {0, 1, 2, 3}), Triangles::Both);
        std::set<u8> used;
        for (const u32* packet = m_arena.start; packet < m_arena.cursor; packet += 1 + (*packet >> 24)) used.insert(u8(packet[3]));
        EXPECT_EQ(std::size_t(m_arena.count), used.size());
        EXPECT_EQ(*used.rbegin() - *used.begin() + 1u, used.size());
        return {*used.begin(), used.size()};
    }

    const FreshGame m_game;
    u32* const m_memory = static_cast<u32*>(AllocMem(PacketBytes));
    TextureLayout* const m_cells = static_cast<TextureLayout*>(AllocMem(CellCount * sizeof(TextureLayout)));
    LevelScratch& m_scratch = Scratch().level;
    PrimArena m_arena = {};
};

TEST_F(NearSplit, EachPieceTakesItsOwnTexture) {
    EXPECT_EQ(cellsUsed(split_families::Plain), Used(0, 16));
    EXPECT_EQ(cellsUsed(split_families::Fine), Used(0, 16));
    EXPECT_EQ(cellsUsed(split_families::Mixed), Used(0, 8));
    EXPECT_EQ(cellsUsed(split_families::Halves), Used(0, 4));
}

TEST_F(NearSplit, MirroredQuadsHaveASecondSetOfTextures) {
    m_scratch.quadOrient = QuadOrder::MirroredTexture;
    EXPECT_EQ(cellsUsed(split_families::Plain), Used(16, 16));
    EXPECT_EQ(cellsUsed(split_families::Mixed), Used(8, 8));
    EXPECT_EQ(cellsUsed(split_families::MixedManyViews), Used(16, 8));
    EXPECT_EQ(cellsUsed(split_families::Halves), Used(4, 4));
}

TEST_F(NearSplit, PiecesThatFaceAwayAreNotDrawn) {
    m_scratch.quadOrient = QuadOrder::Flipped;
    const LevelQuad quad = Quad_Of(m_scratch.block[0], {0, 1, 2, 3});
    m_arena.cursor = m_arena.start;
    NearSplit_Draw({m_arena, split_families::Plain, m_memory, false, false}, quad, Triangles::Both);
    EXPECT_EQ(m_arena.count, 0);
    m_scratch.blockFlags = BothFaces;
    NearSplit_Draw({m_arena, split_families::Plain, m_memory, false, false}, quad, Triangles::Both);
    EXPECT_EQ(m_arena.count, 16);
}

TEST_F(NearSplit, PiecesStayInsideTheQuad) {
    m_scratch.blockFlags = BothFaces;
    m_scratch.lodDistance[5] = 560;
    const LevelQuad quad = Quad_Of(m_scratch.block[0], {0, 1, 2, 3});
    for (const SplitFamily* family : {&split_families::Plain, &split_families::Fine, &split_families::Mixed, &split_families::Halves})
        for (u32 near = 0; near < 16; ++near) {
            std::memset(&m_scratch.block[1], 0x55, 2 * sizeof(VertexBlock));  // stands for values left by an earlier quad
            i16 depth[4];
            for (int i = 0; i < 4; ++i) depth[i] = near >> i & 1 ? 300 : 700;
            placeQuad(depth);
            int reach = 0;
            for (const ProjVertex* corner : quad.corner) reach = std::max(reach, std::abs(i16(corner->screen) - 256));
            m_arena.cursor = m_arena.start;
            NearSplit_Draw({m_arena, *family, m_memory, false, false}, quad, Triangles::Both);
            for (const u32* packet = m_arena.start; packet < m_arena.cursor; packet += 1 + (*packet >> 24))
                for (u32 word = 2; word < *packet >> 24; word += 3) {
                    ASSERT_LE(std::abs(i16(packet[word]) - 256), reach + 1) << near;
                    ASSERT_LE(std::abs(i16(packet[word] >> 16) - 108), reach + 1) << near;
                }
        }
}
