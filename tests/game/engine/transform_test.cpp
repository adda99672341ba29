/*
 * Checks the fixed-point matrix and vector routines, in which 4096 stands for one, and two users
 * of them: the sound balance and the search in a turned box. The matrix tests store no expected
 * rotations: they compose a matrix with its inverse and compare the product with Identity, within
 * a slack for rounding.
 */
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "game/engine/object_transform.h"
#include "game/engine/sound/object_sound.h"
#include "game/engine/transform.h"
#include "tests/support/fresh_game.h"
#include <gtest/gtest.h>

namespace {
// Compares the nine rotation entries and ignores the translation, which callers have to check
// themselves.
void expectNear(const Matrix& a, const Matrix& b, int slack) {
    for (int i = 0; i < 3; ++i)
        for (int k = 0; k < 3; ++k) EXPECT_NEAR(a.m[i][k], b.m[i][k], slack) << i << k;
}
constexpr Matrix Identity{{{4096, 0, 0}, {0, 4096, 0}, {0, 0, 4096}}, 0, {}};

TEST(Transform, AnglesGoThereAndBack) {
    Matrix m{};
    Matrix_FromAngles(m, {});
    expectNear(m, Identity, 0);
    for (const SVec3 angles : {SVec3{300, 1000, -200}, SVec3{-900, 3000, 77}}) {
        Matrix back{}, product{};
        Matrix_FromAngles(m, angles);
        Matrix_InvertRigid(back, m);
        Matrix_Compose(product, back, m);
        expectNear(product, Identity, 8);
    }
}

TEST(Transform, RigidInverse) {
    Matrix m{}, inverse{}, product{};
    Matrix_FromAngles(m, {300, 1000, -200});
    m.t = {70000, -1234, 40};
    Matrix_InvertRigid(inverse, m);
    Matrix_Compose(product, inverse, m);
    expectNear(product, Identity, 8);
    LVec3 back;
    // The inverse of a rigid transform moves by the negative of the rotated translation, so the
    // sums below cancel out. An error of one unit in a matrix entry moves 70000 by about 17, hence
    // the slack of 60.
    Vec_Rotate32By(m.t, back, inverse);
    EXPECT_NEAR(back.x + inverse.t.x, 0, 60);
    EXPECT_NEAR(back.y + inverse.t.y, 0, 60);
    EXPECT_NEAR(back.z + inverse.t.z, 0, 60);
}

TEST(Transform, BodyStandsOnItsUpVectorAndLooksAlongItsYaw) {
    for (const SVec3 slope : {SVec3{0, 1000, 0}, SVec3{1000, 3000, 0}, SVec3{-2000, 3000, 1000}, SVec3{4000, 0, 1000}, SVec3{0, -1000, 0}})
        for (int yaw = 0; yaw < 4096; yaw += 512) {
            SVec3 up = slope;
            Vec_Normalize(up);
            Matrix m{}, transposed{}, product{};
            Matrix_FromUpAndYaw(m, up, yaw);
            EXPECT_EQ(m.m[1][1], up.y);
            Matrix_InvertRigid(transposed, m);
            Matrix_Compose(product, transposed, m);
            expectNear(product, Identity, 16);
            // The third column is the plain sine and cosine of the yaw just when the up vector is
            // vertical. On a slope it tilts with the body.
            if (slope.x || slope.z) continue;
            EXPECT_NEAR(m.m[0][2], Math_Sin(yaw), 2);
            EXPECT_NEAR(m.m[2][2], Math_Cos(yaw), 2);
        }
}

TEST(Transform, Vectors) {
    SVec3 none{};
    EXPECT_EQ(Vec_Normalize(none), 0);
    EXPECT_EQ(Vec_Length({3, 4, 12}), 13);
    EXPECT_EQ(Vec_ProjectOnSegment({10, 0, 0}, {10, 0, 500}, {90, 40, 200}), 200);
    EXPECT_EQ(Vec_ProjectOnSegment({10, 0, 0}, {10, 0, 0}, {90, 40, 200}), 0);
    Matrix quarter{};
    Matrix_FromAngles(quarter, {0, 1024, 0});
    LVec3 out;
    // A quarter turn about y takes z onto x. 5,000,000 times 4096 is far above 32 bits, so the
    // products need a wider type.
    Vec_Rotate32By({0, 0, 5'000'000}, out, quarter);
    EXPECT_NEAR(out.x, 5'000'000, 8);
}

TEST(ObjectSound, BalanceFollowsTheSide) {
    FreshGame game;
    CameraView& view = Game().viewRecords[0];
    view.matrix = Identity;
    Instance object{};
    const struct {
        LVec3 at;
        int balance;
    } cases[] = {{{0, 0, 500}, 128}, {{0, 0, -500}, 128}, {{500, 0, 0}, 255}, {{-500, 0, 0}, 0}, {{500, 0, 500}, 192}, {{500, 0, -500}, 192}, {{0, 0, 0}, 128}};
    // Only the side counts, not front or back: 45 degrees to the right gives 192, half-way between
    // 128 and 255. At the camera itself there is no direction, so the balance stays in the middle.
    for (const auto& c : cases) {
        object.matrix.t = c.at;
        EXPECT_NEAR(Sound_BalanceInView(view, object), c.balance, 1) << c.at.x << ' ' << c.at.z;
    }
}

TEST(ObjectTransform, FindsTheFirstInABoxThatTurnsWithTheReference) {
    FreshLevel game;
    Instance reference{}, *other = Birth3D(nullptr, "other", nullptr);
    Thread* const thread = Thread_Birth(0x300, nullptr, "other", nullptr);
    ASSERT_TRUE(other && thread);
    thread->instance = other;
    thread->sibling = nullptr;
    Matrix_FromAngles(reference.matrix, {0, 1024, 0});  // `reference` now faces along x
    reference.matrix.t = {1000, 50, 0};
    other->matrix.t = {1300, 60, 10};
    // Seen from the turned reference, `other` is 300 ahead and 10 up. The second box lies behind,
    // and the third begins at height 11, just above it.
    EXPECT_EQ(Instance_FindInLocalBox(reference, thread, {-50, 0, 200, 50, 20, 400}), other);
    EXPECT_EQ(Instance_FindInLocalBox(reference, thread, {-50, 0, -400, 50, 20, -200}), nullptr);
    EXPECT_EQ(Instance_FindInLocalBox(reference, thread, {-50, 11, 200, 50, 20, 400}), nullptr);
}
}  // namespace
