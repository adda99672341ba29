/*
 * Checks the precise layer that runs beside the console's whole-number geometry: fractional
 * vertices, screen positions, depths, matrices and cameras. A fractional value is kept next to the
 * integers it belongs to, and the tests show that it's used while those integers, and for cached
 * values the frame, still match, and that it no longer counts otherwise. Tests load integers and
 * their precise companions, run a command or a helper, and read `PreciseFifo`, the cache or the
 * transformed vector. The fixture resets the shared global state around each test, since the
 * caches, cameras and registers outlive it.
 */
#include "game/draw/precise_vertex.h"
#include "psx/gte/facing_quads.h"
#include "psx/gte/pgeo.h"
#include "psx/gte/precise_camera.h"
#include <array>
#include <gtest/gtest.h>

namespace {

u32 words[8];  // a packet's words: precise positions are stored by the address of the word
SVec3 vertices[9000];

class Precise : public testing::Test {
protected:
    void SetUp() override { start(1); }
    void TearDown() override { start(0); }

    // Leaves an identity matrix, zero offsets and `h` = 256, so a point lands at x * 256 / z. Mode
    // 0 in `TearDown` leaves the precise layer off for later tests.
    static void start(i32 mode) {
        gte = {};
        gte.rt = {{{4096, 0, 0}, {0, 4096, 0}, {0, 0, 4096}}, 0};
        gte.h = 256;
        NclipWinding = 0;
        PgeoMode = 0;
        Pgeo_PrepareQuadAxes({}, 0, nullptr, nullptr, false);  // deletes the axes that an earlier test has prepared
        PgeoMode = mode;
        PreciseContext_Clear();
        for (int view = 0; view < PreciseViews; view++) PreciseCamera_Clear(view);
        PrecisionCache_BeginFrame();
    }
    // The cast drops the fraction, so 100.5 becomes 100 in the register and in the slot's copy.
    // That copy is what ties the precise point to the register.
    static void loadPrecise(int slot, const Vec3d& point) {
        gte.v[slot] = {i16(point.x), i16(point.y), i16(point.z), 0};
        PreciseVectorSlots[slot] = {i16(point.x), i16(point.y), i16(point.z), 1, point};
    }
};

TEST_F(Precise, ScreenPositionBelongsToItsWordAndFrame) {
    static u32 window[4];
    ASSERT_TRUE(PrecisionCache_SetWindow(window, sizeof window));
    for (u32* word : {&words[0], &window[2]}) {
        // The last argument is the value the word is meant to hold. The cache goes by the
        // argument: nothing here writes 7 to the word itself.
        PrecisionCache_StoreXY(word, 1.5f, 2.5f, 100, 7);
        ASSERT_TRUE(PrecisionCache_FindXY(word, 7));
        EXPECT_EQ(PrecisionCache_FindXY(word, 7)->y, 2.5f);
        EXPECT_FALSE(PrecisionCache_FindXY(word, 8));
        EXPECT_FALSE(PrecisionCache_FindXY(word + 1, 7));
        PrecisionCache_ClearXY(word);
        EXPECT_FALSE(PrecisionCache_FindXY(word, 7));
        PrecisionCache_StoreXY(word, 1, 2, 3, 7);
        PrecisionCache_BeginFrame();
        EXPECT_FALSE(PrecisionCache_FindXY(word, 7));
    }
    u32 onStack = 0;
    PrecisionCache_StoreXY(&onStack, 1, 2, 3, 7);
    EXPECT_FALSE(PrecisionCache_FindXY(&onStack, 7));
    PrecisionCache_SetWindow(nullptr, 0);
}

TEST_F(Precise, VertexBelongsToItsIntegers) {
    SVec3& v = vertices[0];
    v = {1, 2, 3};
    const float stored[3] = {1.25f, 2.5f, 3.75f};
    float out[3];
    PrecisionCache_StoreVertex(&v, &v.x, stored);
    EXPECT_TRUE(PrecisionCache_LookupVertex(&v, &v.x, out));
    EXPECT_EQ(out[2], 3.75f);
    v.z = 4;
    EXPECT_FALSE(PrecisionCache_LookupVertex(&v, &v.x, out));
    EXPECT_EQ(out[2], 4);
}

TEST_F(Precise, TakesLimitedNumberOfVerticesAFrame) {
    int created = 0;
    // The first 8192 addresses get an entry and the last 808 get a null pointer.
    for (SVec3& v : vertices) created += PrecisionCache_Lookup(&v, true) != nullptr;
    EXPECT_EQ(created, 8192);
    EXPECT_TRUE(PrecisionCache_Lookup(&vertices[0], true)) << "an old one";
    PrecisionCache_BeginFrame();
    EXPECT_TRUE(PrecisionCache_Lookup(&vertices[8999], true));
}

TEST_F(Precise, FrameNumberIsNeverZero) {
    PrecisionCache_FrameStamp = ~0u;
    PrecisionCache_BeginFrame();
    EXPECT_EQ(PrecisionCache_FrameStamp, 1u);
}

TEST_F(Precise, ProjectsFractions) {
    loadPrecise(0, {100.5, -50.25, 512.5});
    Gte_Execute(GteCommand::RTPS);
    const PreciseScreen& p = PreciseFifo[2];
    EXPECT_TRUE(Pgeo_Matches(p, gte.sxy[2].word));
    EXPECT_FLOAT_EQ(p.x, float(100.5 * 256 / 512.5));
    EXPECT_FLOAT_EQ(p.y, float(-50.25 * 256 / 512.5));
    EXPECT_FLOAT_EQ(p.depth, 512.5f);

    gte.v[0].x = 101;  // the vector has changed, so its stored precise point no longer counts
    Gte_Execute(GteCommand::RTPS);
    EXPECT_FLOAT_EQ(p.x, 101 * 256 / 512.0f);
}

TEST_F(Precise, DistrustsPointsTooNearOrBehind) {
    gte.v[0] = {300, 10, 100, 0};
    Gte_Execute(GteCommand::RTPS);
    // 256 / 100 exceeds the largest quotient, 131071 / 65536, so x is about 600 instead of 768.
    // Depth 0 marks a point whose depth isn't to be used.
    EXPECT_FLOAT_EQ(PreciseFifo[2].x, 300 * 131071 / 65536.0f);
    EXPECT_EQ(PreciseFifo[2].depth, 0);
    gte.v[0].x = 3000;
    Gte_Execute(GteCommand::RTPS);
    EXPECT_EQ(PreciseFifo[2].x, 1023);
    loadPrecise(0, {20000, 0, 200});
    // Only the precise depth changes, so the point still matches its integers, yet now lands at
    // 20000 x 256 = 5120000.
    PreciseVectorSlots[0].point.z = 1;
    Gte_Execute(GteCommand::RTPS);
    EXPECT_EQ(PreciseFifo[2].x, gte.sxy[2].x) << "further out than a float position may be";
    EXPECT_EQ(PreciseFifo[2].depth, 0);
}

TEST_F(Precise, KeepsDepthOnlyInTextureMode) {
    start(3);
    loadPrecise(0, {100.9, 0, 512});
    Gte_Execute(GteCommand::RTPS);
    // The position comes from the integers, 100 x 256 / 512, and not from 100.9, which would give
    // 50.45.
    EXPECT_EQ(PreciseFifo[2].x, 50);
    EXPECT_EQ(PreciseFifo[2].depth, 512);
    gte.v[0].z = 63;
    Gte_Execute(GteCommand::RTPS);
    EXPECT_EQ(PreciseFifo[2].depth, 0);
}

TEST_F(Precise, ThinTriangleKeepsItsFacing) {
    // The corners are (0, 0), (10, 0) and (0, height), and the screen registers are all 0. Twice
    // the area is 10 x height: 0.5 is raised to 1 to keep its sign, 0.05 counts as 0, and 2.5
    // gives 2.
    struct {
        float height;
        i32 area;
    } cases[] = {{0.05f, 1}, {-0.05f, -1}, {0.005f, 0}, {0.25f, 2}};
    for (const auto& c : cases) {
        for (int i = 0; i < 3; i++) PreciseFifo[i] = {i == 1 ? 10.0f : 0, i == 2 ? c.height : 0, 0, 0, 1};
        Gte_Execute(GteCommand::NCLIP);
        EXPECT_EQ(gte.mac[0], c.area) << c.height;
    }
}

TEST_F(Precise, MatrixReplacesItsIntegers) {
    PreciseTransform half{{{{2048.5, 0, 0}, {0, 2048.5, 0}, {0, 0, 4096}}}, {0.5, 0, 0}};
    gte.rt.m[0][0] = gte.rt.m[1][1] = 2048;
    // The precise matrix is filed under the integer transform, so the integers must be set before.
    // x becomes (500.12 + 0.5) / 2 = 250.31, against 250 from the integers alone.
    PrimKeyCache_Store(gte.transform[0], half);
    gte.v[0] = {1000, 0, 512, 0};
    Gte_Execute(GteCommand::RTPS);
    EXPECT_FLOAT_EQ(PreciseFifo[2].x, float((1000 * 2048.5 / 4096 + 0.5) / 2));
    const float plain = 1000 * 2048 / 4096 / 2.0f;
    gte.tr[1] = 1;
    Gte_Execute(GteCommand::RTPS);
    EXPECT_FLOAT_EQ(PreciseFifo[2].x, plain) << "another translation";
    gte.tr[1] = 0;
    PrecisionCache_BeginFrame();
    Gte_Execute(GteCommand::RTPS);
    EXPECT_FLOAT_EQ(PreciseFifo[2].x, plain) << "another frame";
}

TEST_F(Precise, RemembersTransformedVector) {
    loadPrecise(1, {10.5, 0, 0});
    Gte_Execute(GteCommand::RotateV1);
    Vec3d out;
    ASSERT_TRUE(Pgeo_TransformedVector(out));
    EXPECT_DOUBLE_EQ(out.x, 10.5);
    gte.ir[1] = 11;
    EXPECT_FALSE(Pgeo_TransformedVector(out));
}

TEST_F(Precise, ScreenWordTakesItsCompanionAlong) {
    loadPrecise(0, {100.5, 0, 512});
    Gte_Execute(GteCommand::RTPS);
    const float x = PreciseFifo[2].x;
    PreciseXY_HandOver(2, words[0]);
    ASSERT_TRUE(PrecisionCache_FindXY(&words[0], words[0]));
    EXPECT_EQ(PrecisionCache_FindXY(&words[0], words[0])->x, x);

    // The companion in `PreciseFifo[2]` was made for the value before this change, so it mustn't
    // go along.
    gte.sxy[2].word ^= 1;
    PreciseXY_HandOver(2, words[0]);
    EXPECT_FALSE(PrecisionCache_FindXY(&words[0], words[0])) << "the companion of another word";
}

// A camera whose integer position and precise position are less than one unit apart on each axis,
// with the matrix that the integers give.
struct CameraCase {
    i16 angles[3] = {2048 + 100, 700, 0}, position[3] = {1000, 500, -300};
    GteTransform matrix{};
    PreciseCameraPose pose{};

    CameraCase() {
        const Mat3d view = Mat3d_Transpose(Mat3d_FromEulerAngles(Vec3d_From(angles)));
        // The transpose undoes the view's rotation, so this is the world direction in which the
        // camera looks.
        const Vec3d forward = Mat3d_MulVec(Mat3d_Transpose(view), {0, 0, 1});
        pose.position = {1000.5, 500.25, -300.5};
        pose.target = pose.position + forward * 600;
        const double target[3] = {pose.target.x, pose.target.y, pose.target.z};
        for (int i = 0; i < 3; i++) {
            // The second row, which gives the screen's y, is squeezed by 9 / 16, in both the
            // matrix and the translation.
            const double stretch = i == 1 ? 9.0 / 16 : 1;
            const double row[3] = {view.row[i].x, view.row[i].y, view.row[i].z};
            for (int j = 0; j < 3; j++) matrix.matrix.m[i][j] = i16(row[j] * 4096 * stretch);
            matrix.vector[i] = i32(-Vec3d_Dot(view.row[i], Vec3d_From(position)) * stretch);
            pose.integerTarget[i] = i16(target[i]);
        }
    }
};

TEST_F(Precise, CameraGivesItsMatrixPrecisely) {
    CameraCase c;
    ASSERT_TRUE(PreciseCamera_Update(0, c.pose, c.angles, c.position));
    // The order counts: `PreciseCamera_Update` takes the pose, `PreciseCamera_BuildMatrix` ties it
    // to the integer matrix, and `PreciseCamera_Transform` finds it by that matrix.
    PreciseCamera_BuildMatrix(0, c.angles, c.position, c.matrix);
    PreciseTransform out;
    ASSERT_TRUE(PreciseCamera_Transform(c.matrix, out));
    EXPECT_NEAR(out.matrix.row[1].y, c.matrix.matrix.m[1][1], 2);
    EXPECT_NEAR(out.translation.z, c.matrix.vector[2], 2);
    const Vec3d eye = Pgeo_MatVecTranslate(out.matrix, c.pose.position, out.translation);
    EXPECT_NEAR(Vec3d_Dot(eye, eye), 0, 1e-6) << "the precise eye is the view's origin";

    // The game places objects relative to the camera's rounded position. The object's place must be exact in spite of that.
    const i32 place[3] = {1100, 510, 0};
    GteTransform object = c.matrix;
    const Vec3d relative = Mat3d_MulVec(Mat3d_From(c.matrix.matrix), Vec3d_From(place) - Vec3d_From(c.position)) * (1.0 / 4096);
    // The casts lose up to a unit per axis, and the rounded camera position is off as well. The
    // registration has to make up for both.
    object.vector[0] = i32(relative.x);
    object.vector[1] = i32(relative.y);
    object.vector[2] = i32(relative.z);
    const GteMatrix upright{{{4096, 0, 0}, {0, 4096, 0}, {0, 0, 4096}}, 0};
    PreciseObject_RegisterMatrix(0, object, upright, place, nullptr, 0);
    gte.transform[0] = object;
    // A vertex at the origin turns the result into the object's place itself.
    gte.v[0] = {};
    Gte_Execute(GteCommand::TransformV0);
    Vec3d exact;
    ASSERT_TRUE(Pgeo_TransformedVector(exact));
    const Vec3d expected = Mat3d_MulVec(out.matrix, Vec3d_From(place) - c.pose.position) * (1.0 / 4096);
    EXPECT_NEAR(exact.x, expected.x, 1e-6);
    EXPECT_NEAR(exact.z, expected.z, 1e-6);
}

TEST_F(Precise, RefusesStrayingCamera) {
    CameraCase c;
    // Five units off, where the case itself is at most half a unit off.
    i16 far[3] = {i16(c.position[0] + 5), c.position[1], c.position[2]};
    EXPECT_FALSE(PreciseCamera_Update(1, c.pose, c.angles, far));
    i16 turned[3] = {c.angles[0], i16(c.angles[1] + 20), c.angles[2]};
    EXPECT_FALSE(PreciseCamera_Update(1, c.pose, turned, c.position));
    PreciseCamera_BuildMatrix(1, c.angles, c.position, c.matrix);
    Vec3d place;
    EXPECT_FALSE(PreciseCamera_Position(1, nullptr, false, place));
    EXPECT_FALSE(PreciseCamera_Update(4, c.pose, c.angles, c.position));
}

TEST_F(Precise, MovingObjectsAreSeenBetweenWholeUnits) {
    const int followed = 0, kart = 0, flame = 0;  // only their addresses count
    CameraCase c;
    c.pose.followed = &followed;
    c.pose.followedOffset = {0.5, 0, 0};
    ASSERT_TRUE(PreciseCamera_Update(0, c.pose, c.angles, c.position));
    PreciseCamera_BuildMatrix(0, c.angles, c.position, c.matrix);
    const auto shiftOf = [](const void* object, bool withHeight) {
        // The camera's own place minus its place as seen for `object` is the amount by which the
        // object is shifted.
        Vec3d camera, own;
        EXPECT_TRUE(PreciseCamera_Position(0, nullptr, true, camera) && PreciseCamera_Position(0, object, withHeight, own));
        const Vec3d shift = camera - own;
        return std::array{shift.x, shift.y, shift.z};
    };
    PreciseObject_SetFraction(&kart, {0.25, 0.5, 0.75});
    PreciseObject_Follow(&flame, &kart);
    for (const void* const object : {&kart, &flame}) {
        EXPECT_EQ(shiftOf(object, true), (std::array{0.25, 0.5, 0.75}));
        EXPECT_EQ(shiftOf(object, false), (std::array{0.25, 0., 0.75})) << "a reflection doesn't rise with its object";
    }
    PreciseObject_Follow(&flame, &followed);
    EXPECT_EQ(shiftOf(&flame, true), shiftOf(&followed, true));
    EXPECT_NE(shiftOf(&flame, true)[0], 0);
    PreciseObject_Forget(&flame);
    PreciseObject_Forget(&kart);
    EXPECT_EQ(shiftOf(&flame, true), (std::array{0., 0., 0.}));
    EXPECT_EQ(shiftOf(&kart, true), (std::array{0., 0., 0.}));

    const char karts[200] = {};  // of several levels
    for (const char& one : karts) {
        // Forgetting everything halfway leaves the first hundred without a fraction, while the
        // later ones are still accepted.
        if (&one == &karts[100]) PreciseObject_ForgetAll();
        PreciseObject_SetFraction(&one, {0.25, 0, 0});
    }
    EXPECT_EQ(shiftOf(&karts[0], true)[0], 0);
    EXPECT_EQ(shiftOf(&karts[199], true)[0], 0.25);
    PreciseObject_ForgetAll();
}

TEST_F(Precise, QuadsFaceTheCamera) {
    CameraCase c;
    ASSERT_TRUE(PreciseCamera_Update(0, c.pose, c.angles, c.position));
    PreciseCamera_BuildMatrix(0, c.angles, c.position, c.matrix);
    FacingQuads quads{};
    for (int i = 0; i < 4; i++) {
        quads.centre[i][2] = 40000;  // more than an i16 holds
        quads.up[i][0] = 4096;
    }
    quads.size = 64 * 100;
    const i16 a[3] = {0, -100, 0}, b[3] = {100, 0, 0};
    static u32 screen[4];
    const u8 order[4] = {0, 1, 2, 3};
    // The first round runs without prepared axes, which `start` has deleted; the second prepares
    // them. In both, a corner 100 units to the side at depth 40000 lands at 100 x 256 / 40000 =
    // 0.64.
    for (const bool precise : {false, true}) {
        if (precise) Pgeo_PrepareQuadAxes(quads, 0, c.position, nullptr, true);
        Gte_ProjectQuadCorners(quads, 0, a, b, order, screen);
        ASSERT_TRUE(PrecisionCache_FindXY(&screen[3], screen[3]));
        EXPECT_NEAR(PrecisionCache_FindXY(&screen[3], screen[3])->x, 0.64, 0.01);
        EXPECT_NEAR(PrecisionCache_FindXY(&screen[3], screen[3])->y, -0.64, 0.01);
    }
}

TEST_F(Precise, DerivedVerticesStayPrecise) {
    VertexBlock& block = Scratch().level.block[0];
    Scratch().level.nearFlagDepth = 100;
    ProjVertex &a = block.vertex[0], &b = block.vertex[1], &cut = block.vertex[4];
    a = {};
    b = {};
    cut = {};
    a.position = {10, 0, 20};
    b.position = {30, 0, 120};
    b.colour[0] = 200;
    const float preciseA[3] = {10.5f, 0, 20}, preciseB[3] = {30.5f, 0, 120};
    PrecisionCache_StoreVertex(&a, &a.position.x, preciseA);
    PrecisionCache_StoreVertex(&b, &b.position.x, preciseB);

    float out[3];
    SVec3& middle = vertices[1];
    middle = {20, 0, 70};
    // The caller has already written the integer midpoint. The precise one is (10.5 + 30.5) / 2 =
    // 20.5.
    PreciseVertex_LoadPair(middle, a.position, b.position);
    ASSERT_TRUE(PrecisionCache_LookupVertex(&middle, &middle.x, out));
    EXPECT_EQ(out[0], 20.5f);

    PreciseVertex_Double(a, 100);
    PreciseVertex_Double(b, 100);
    EXPECT_TRUE(a.tooNear & 0x80);
    EXPECT_FALSE(b.tooNear & 0x80);
    PreciseVertex_LoadTriangle(cut, a, b);  // cuts the edge at depth 100: 30 % of the way between the doubled depths 40 and 240
    EXPECT_EQ(cut.position.x, 31);          // 20 + 0.3 x 40 would be 32, but the factor is rounded down
    EXPECT_EQ(cut.position.z, 100);
    EXPECT_EQ(cut.colour[0], 59);
    PreciseVertex_LoadOffset(0, cut, cut.position);
    EXPECT_TRUE(PreciseVectorSlots[0].valid);
    // The precise cut uses the full factor on the doubled ends 21 and 61, and the halving undoes
    // the doubling: 33 / 2 = 16.5.
    EXPECT_FLOAT_EQ(float(PreciseVectorSlots[0].point.x), (21 + 0.3f * 40) / 2);

    // The assignment runs before the call, so both vertices hold equal integers when the companion
    // is passed on. The result is 30.5, untouched by the doubling above.
    PreciseVertex_Alias(vertices[2] = b.position, b.position);
    PreciseVertex_LoadOne(vertices[2]);
    EXPECT_EQ(PreciseVectorSlots[0].point.x, 30.5);
}

}  // namespace
