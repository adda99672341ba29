#include "game/draw/leaf_maths.h"
#include "game/engine/view/view_setup.h"

#include <gtest/gtest.h>
#include <initializer_list>

TEST(LeafMaths, ColoursMeetOnTheWay) {
    EXPECT_EQ(Color_Lerp(0x102030, 0xFF00F0, 0), 0x102030u);
    EXPECT_EQ(Color_Lerp(0x102030, 0xFF00F0, 4096), 0xFF00F0u);
    EXPECT_EQ(Color_Lerp(0xFF0000FF, 0x0000FF01, 2048), 0x007F80u);
}

TEST(LeafMaths, EdgeIsCutWhereItMeetsThePlane) {
    const ClipVertex inside{0, 10, 20, 3, 100, 0, 50, 8, 8}, outside{40, 10, 0, -1, 0, 200, 50, 16, 0};
    ClipVertex cut;
    Clip_LerpToPlane(cut, inside, outside);
    EXPECT_FLOAT_EQ(cut.x, 30);
    EXPECT_FLOAT_EQ(cut.y, 10);
    EXPECT_FLOAT_EQ(cut.z, 5);
    EXPECT_EQ(cut.distance, 0);
    EXPECT_FLOAT_EQ(cut.r, 25);
    EXPECT_FLOAT_EQ(cut.g, 150);
    EXPECT_FLOAT_EQ(cut.v, 2);
}

TEST(LeafMaths, FaceIsHiddenOnlyWhenAllOfItLiesBeyondOneSide) {
    viewStore = {{{{4096, 0, 0}, {0, 4096, 0}, {0, 0, 4096}}, 0, {}}, 256, 256, 108, 200};

    ProjVertex points[6] = {};
    const SVec3 positions[6] = {{0, 0, 5}, {300, 0, 12}, {-2000, 0, 1000}, {2000, 0, 1000}, {0, 2000, 1000}, {0, -2000, 1000}};
    for (int i = 0; i < 6; ++i) points[i].position = positions[i];
    const struct {
        std::initializer_list<u8> points;
        u32 sides;
    } cases[] = {{{0, 1}, ViewSide::Near}, {{0, 2}, 0},         {{2}, ViewSide::Left}, {{3}, ViewSide::Right}, {{2, 3, 4}, 0},
                 {{4}, ViewSide::Bottom},  {{5}, ViewSide::Top}};
    for (const auto& c : cases) {
        const ProjVertex* corners[4];
        int count = 0;
        for (u8 point : c.points) corners[count++] = &points[point];
        EXPECT_EQ(Gte_FrustumCullTest(corners, count).sides, c.sides);
    }

    viewStore.matrix.t.x = 2000;  // moves the left point into view
    const ProjVertex* left = &points[2];
    EXPECT_TRUE(Gte_FrustumCullTest(&left, 1).visible());
}

TEST(LeafMaths, FlagsAndCoordinatesOfAQuad) {
    VertexBlock block{};
    const ProjVertex* const quad[4] = {&block.vertex[0], &block.vertex[1], &block.vertex[2], &block.vertex[3]};
    for (int i = 0; i < 4; ++i) {
        EXPECT_FALSE(Quad_AllVertexFlagsSet(quad));
        block.vertex[i].tooNear = 1;
    }
    EXPECT_TRUE(Quad_AllVertexFlagsSet(quad));

    block.vertex[0].colour[1] = 7;
    EXPECT_EQ(Face_CombineVertexFlags(quad, 12).triangles, 4u);
    block.vertex[2].colour[0] = 1;
    EXPECT_EQ(Face_CombineVertexFlags(quad, 12).triangles, 12u);
    EXPECT_EQ(Face_CombineVertexFlags(quad, 8).triangles, 8u);
    EXPECT_EQ(Face_CombineVertexFlags(quad, 0).colours, 0x701u);

    const u16 corners[4] = {0x0000, 0x00FF, 0xFF00, 0xFFFF}, middles[5] = {0x007F, 0x7F00, 0x7F7F, 0x7FFF, 0xFF7F};
    for (int i = 0; i < 4; ++i) block.vertex[i].attribute = corners[i];
    Prim_SplitQuadUVs(block);
    for (int i = 0; i < 5; ++i) EXPECT_EQ(block.vertex[4 + i].attribute, middles[i]) << i;
}

TEST(LeafMaths, VectorsOfTires) {
    SVec3 out{1, 2, 3};
    EXPECT_FALSE(Vec3_NormalizedNegated({0, 0, 0}, out));
    EXPECT_EQ(out.y, 2);
    EXPECT_TRUE(Vec3_NormalizedNegated({300000, 0, -400000}, out));
    EXPECT_EQ(out.x, -2457);
    EXPECT_EQ(out.z, 3276);
}
