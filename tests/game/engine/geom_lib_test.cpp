/*
 * Checks the geometry functions with values that can be worked out by hand. They share the global
 * gte state, which the fixture sets to an unturned view before each test and clears afterwards.
 */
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
        gte.h = 256;
        // In these matrices 4096 stands for one, so Unit leaves vectors as they are.
        std::copy_n(&Unit.m[0][0], 9, &gte.rt.m[0][0]);
    }
    void TearDown() override { gte = {}; }
};

TEST_F(GeomLib, RootHasEightBits) {
    // Roots are rounded down with limited precision, hence 99 for 10000; negative values give 0.
    const i32 cases[][2] = {{0, 0}, {-1, 0}, {1, 1}, {4096, 64}, {10000, 99}, {16777216, 4096}, {2147483647, 46152}};
    for (const auto& [value, root] : cases) EXPECT_EQ(GeomLib_SquareRoot(value), root);
}

TEST_F(GeomLib, ProjectsQuads) {
    const SVec3 quad[4] = {{0, 0, 512}, {100, 0, 512}, {0, 100, 512}, {100, 100, 1024}};
    GeomProjection out{};
    EXPECT_EQ(GeomLib_ProjectQuad(quad, out), 256u);
    EXPECT_EQ(out.screen[1], 50u);
    // At depth 1024 the corner lands at 100 * 256 / 1024 = 25, with y in the upper half.
    EXPECT_EQ(out.screen[3], 25u << 16 | 25);
}

TEST_F(GeomLib, TurnsLongVectors) {
    Matrix quarter{};
    GeomLib_MatrixFromAnglesYXZ({0, 0, 1024}, quarter);
    EXPECT_EQ(quarter.m[1][0], 4096);
    // 100000 does not fit into 16 bits, so it must not be cut on the way.
    const LVec3 turned = GeomLib_ApplyMatrixToLong(quarter, {100000, -7, 0});
    EXPECT_EQ(turned.x, 7);
    EXPECT_EQ(turned.y, 100000);
    const SVec3 angles{300, 700, 1100};
    GeomLib_MatrixFromAnglesYXZ(angles, quarter);
    EXPECT_NEAR(quarter.m[1][2], -Math_Sin(angles.x), 1);
}

}  // namespace
