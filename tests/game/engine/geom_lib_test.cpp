#include "game/engine/fixed_math.h"
#include "game/engine/geom_lib.h"
#include <algorithm>
#include <gtest/gtest.h>

namespace {

constexpr Matrix Unit{{{4096, 0, 0}, {0, 4096, 0}, {0, 0, 4096}}, 0, {1, 2, 3}};

class GeomLib : public testing::Test {
protected:
    void SetUp() override {
        gte = {};
        Geom_Init();
        gte.h = 256;
        std::copy_n(&Unit.m[0][0], 9, &gte.rt.m[0][0]);
    }
    void TearDown() override { gte = {}; }
};

TEST_F(GeomLib, RootHasEightBits) {
    const i32 cases[][2] = {{0, 0}, {-1, 0}, {1, 1}, {4096, 64}, {10000, 99}, {16777216, 4096}, {2147483647, 46152}};
    for (const auto& [value, root] : cases) EXPECT_EQ(GeomLib_SquareRoot(value), root);
}

TEST_F(GeomLib, ProjectsQuadsThatFaceTheCamera) {
    const SVec3 quad[4] = {{0, 0, 512}, {100, 0, 512}, {0, 100, 512}, {100, 100, 1024}};
    GeomProjection out{};
    EXPECT_EQ(GeomLib_ProjectQuad(quad, out), 256u);
    EXPECT_EQ(out.screen[1], 50u);
    EXPECT_EQ(out.screen[3], 25u << 16 | 25);
    u32 depth = 0;
    EXPECT_GT(GeomLib_ProjectQuadCullAverage(quad, out, depth), 0);
    EXPECT_EQ(depth, 160u);

    const SVec3 away[4] = {quad[0], quad[2], quad[1], quad[3]};
    out = {{7, 7, 7, 7}, 7, 7};
    depth = 7;
    EXPECT_LT(GeomLib_ProjectQuadCullAverage(away, out, depth), 0);
    EXPECT_EQ(out.screen[3] + out.flag + depth, 21u) << "nothing is written";
    EXPECT_EQ(GeomLib_NormalClip(0, 10, 10u << 16), 100);
}

TEST_F(GeomLib, CombinesMatrices) {
    Matrix quarter{}, back = Unit;
    GeomLib_MatrixFromAnglesXYZ({0, 0, 1024}, quarter);
    EXPECT_EQ(quarter.m[1][0], 4096);
    GeomLib_RotateMatrixZ(-1024, back);
    GeomLib_MatrixMulLeft(back, quarter);
    EXPECT_EQ(back.m[0][0], 4096);
    EXPECT_EQ(back.m[0][1], 0);
    EXPECT_EQ(back.t.z, 0);

    Matrix moved = Unit, out{};
    moved.t = {100000, -7, 0};
    quarter.t = {5, 0, 0};
    GeomLib_ComposeMatrixLong(quarter, moved, out);
    EXPECT_EQ(out.t.x, 12);
    EXPECT_EQ(out.t.y, 100000);
    GeomLib_ComposeMatrix(quarter, moved, out);
    EXPECT_EQ(out.t.y, i16(100000));

    Matrix byOrder{}, stepwise = Unit;
    const SVec3 angles{300, 700, 1100};
    GeomLib_RotateMatrixX(angles.x, stepwise);
    GeomLib_RotateMatrixY(angles.y, stepwise);
    GeomLib_RotateMatrixZ(angles.z, stepwise);
    GeomLib_MatrixFromAnglesStepwise(angles, byOrder);
    for (int i = 0; i < 9; i++) EXPECT_NEAR(byOrder.m[i / 3][i % 3], stepwise.m[i / 3][i % 3], 3);
    GeomLib_MatrixFromAnglesYXZ(angles, byOrder);
    EXPECT_NEAR(byOrder.m[1][2], -Math_Sin(angles.x), 1);
}

TEST_F(GeomLib, FogNeedsRange) {
    GeomLib_SetFogRange(100, 199, 256);
    EXPECT_EQ(gte.dqa, -98);
    GeomLib_SetFogRange(1000, 2000, 256);
    EXPECT_EQ(gte.dqa, -2000);
    EXPECT_EQ(gte.dqb, 8192 << 12);
}

TEST_F(GeomLib, LightsNormals) {
    std::copy_n(&Unit.m[0][0], 9, &gte.llm.m[0][0]);
    std::copy_n(&Unit.m[0][0], 9, &gte.lcm.m[0][0]);
    const GteColour grey{.word = 0x2A808080};
    const GteColour lit = GeomLib_LightNormalColour({4096, 2048, -4096}, grey);
    EXPECT_EQ(lit.word, 0x2A004080u);
    GeomLib_SetFarColour(255, 255, 255);
    EXPECT_EQ(GeomLib_DepthCueColour(grey, 4096).g, 255);
    EXPECT_EQ(GeomLib_LightMatrixApply({-5, 6, 7}).x, 0);
}

}  // namespace
