/*
 * Checks the engine's integer maths against the C++ floating-point functions, tables of exact
 * results and identities that must hold for random input. Angles count 4096 to a full turn, and
 * sines, cosines and matrix elements use 4096 for one. Tests of frame-rate behaviour work through
 * shared state, namely fps60Mode and the frame counters in Game(), so they hold an At60Fps object
 * that resets it at the end of its scope. The Euler angle tests build their matrices from the two
 * helpers turned and product.
 */
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"

#include <cmath>
#include <gtest/gtest.h>
#include <numbers>
#include <random>

namespace {
constexpr double AngleUnit = std::numbers::pi / 2048;

// The destructor also clears the two counters, so a test may set them freely and even leave early
// through a failed ASSERT without affecting the next one.
struct At60Fps {
    At60Fps() { fps60Mode = 1; }
    ~At60Fps() {
        fps60Mode = 0;
        Game().frameCount = 0;
        Game().frameTicks = 0;
    }
};
}  // namespace

TEST(FixedMath, SineAndCosineFollowTheCircle) {
    // Covers one turn below zero and two from zero up, so wrapping is checked on both sides.
    for (i32 angle = -4096; angle < 8192; ++angle) {
        ASSERT_NEAR(Math_Sin(angle), 4096 * std::sin(angle * AngleUnit), 1) << angle;
        ASSERT_NEAR(Math_Cos(angle), 4096 * std::cos(angle * AngleUnit), 1) << angle;
    }
    // These pin the rounding that the tolerance above leaves open. The sine of 1023 is about
    // 4095.995 and must come out as 4095, so it is cut off, not rounded. 5119 is 4096 + 1023 and
    // gives the same pair.
    const struct {
        i32 angle, sine, cosine;
    } exact[] = {{0, 0, 4096}, {512, 2896, 2896}, {1023, 4095, 6}, {1024, 4096, 0}, {2048, 0, -4096}, {3072, -4096, 0}, {5119, 4095, 6}};
    for (const auto& c : exact) {
        const SinCos both = Math_SinCos(c.angle);
        EXPECT_EQ(both.sine, c.sine) << c.angle;
        EXPECT_EQ(both.cosine, c.cosine) << c.angle;
    }
}

TEST(FixedMath, ArctangentInEveryQuadrantAndAtTheExtremes) {
    // INT32_MIN has no positive counterpart in 32 bits, so an implementation that simply negates
    // its arguments fails on the last rows.
    const struct {
        i32 y, x, angle;
    } exact[] = {{0, 5, 0},
                 {5, 0, 1024},
                 {0, -5, 2048},
                 {-5, 0, -1024},
                 {0, 0, 0},
                 {7, 7, 512},
                 {-7, -7, -1536},
                 {INT32_MIN, INT32_MIN, -1536},
                 {INT32_MIN, 1, -1024},
                 {1, INT32_MIN, 2048}};
    for (const auto& c : exact) EXPECT_EQ(Math_Atan2(c.y, c.x), c.angle) << c.y << ", " << c.x;

    std::mt19937 random(1);
    for (int i = 0; i < 100000; ++i) {
        // Shifts from 0 to 30 make small and large magnitudes equally common. The largest shift
        // leaves values from -2 to 1.
        const int shift = int(random() % 31);
        const i32 y = i32(random()) >> shift, x = i32(random()) >> shift;
        if (x == 0 && y == 0) continue;
        // Just below the negative x axis the answer must be near -2048. The equivalent 2048 would
        // fail here, since the comparison does not wrap.
        ASSERT_NEAR(Math_Atan2(y, x), std::atan2(double(y), double(x)) / AngleUnit, 1.3) << y << ", " << x;
    }
}

TEST(FixedMath, RootsAreRoundedDownAndLeaveTheirRemainder) {
    EXPECT_EQ(Math_SquareRoot(0), 0u);
    // A square and the number before it enclose each step of the root: 9 must give 3, and 8 must
    // give 2.
    for (u64 root = 1; root <= 0xFFFF; ++root) {
        ASSERT_EQ(Math_SquareRoot(u32(root * root)), root);
        ASSERT_EQ(Math_SquareRoot(u32(root * root - 1)), root - 1);
    }
    EXPECT_EQ(Math_SquareRoot(0xFFFFFFFF), 0xFFFFu);

    std::mt19937 random(2);
    for (int i = 0; i < 100000; ++i) {
        const u32 value = random();
        const int shift = int(random() % 17) * 2;
        const auto [root, remainder] = Math_SqrtRem(value, shift);
        // Together these two checks allow just one root. A remainder above 2 * root would mean
        // that (root + 1) squared still fits. For 10 the root is 3 and the remainder 1.
        ASSERT_EQ(u64(root) * root + remainder, u64(value) << shift);
        ASSERT_LE(remainder, u64(root) * 2);
    }
    EXPECT_EQ(Math_SqrtRem(0xFFFFFFFF, 32).root, 0xFFFFFFFFu);
    // The sum of the squares is 25 * 10^12, far beyond 32 bits.
    EXPECT_EQ(Math_LengthFixed(-3000000, 4000000, 0), 5000000);
}

TEST(FixedMath, StepsAndRampsEndWhereTheyShould) {
    EXPECT_EQ(Math_StepToward(10, 0, 4), 4);
    // Stops at the target instead of overshooting to 12. The target comes first here, whereas
    // Angle_StepToward takes the current angle first.
    EXPECT_EQ(Math_StepToward(10, 8, 4), 10);
    EXPECT_EQ(Math_StepToward(-10, 0, 4), -4);

    EXPECT_EQ(Math_InterpolateClamped(5, 0, 10, 100, 0), 50);
    EXPECT_EQ(Math_InterpolateClamped(-1, 0, 10, 100, 0), 100);
    // A range without width yields the first value, with no division by zero.
    EXPECT_EQ(Math_InterpolateClamped(3, 3, 3, 1, 2), 1);

    EXPECT_EQ(Math_EaseHalfSine(-1, 20), 0);
    EXPECT_EQ(Math_EaseHalfSine(0, 20), 0);
    EXPECT_EQ(Math_EaseHalfSine(10, 20), 2048);
    EXPECT_EQ(Math_EaseHalfSine(21, 20), 4096);
    // A duration of zero counts as finished, even at time 0.
    EXPECT_EQ(Math_EaseHalfSine(0, 0), 4096);
}

TEST(FixedMath, AnglesTurnTheShortWay) {
    At60Fps mode;
    Game().frameTicks = 16;
    // At 16 ticks the step of 20 becomes 10, so 4090 goes to 4100, which wraps to 4.
    EXPECT_EQ(Angle_StepToward(4090, 10, 20), 4);
    EXPECT_EQ(Angle_StepToward(10, 4090, 20), 0);
    EXPECT_EQ(Angle_StepToward(10, 12, 20), 12);

    SVec3 position, angles;
    // 2048 is half way. From 4000 to 100 the short way is 196 units, so x ends at 4098, which
    // wraps to 2; a plain average would give 2050.
    Pose_Lerp(position, angles, {0, -100, 7}, {4000, 0, 100}, {100, 100, 7}, {100, 0, 4000}, 2048);
    EXPECT_EQ(angles.x, 2);
    EXPECT_EQ(angles.z, 2);
    EXPECT_EQ(position.x, 50);
    EXPECT_EQ(position.y, 0);
    EXPECT_EQ(position.z, 7);
}

TEST(FixedMath, TwoHalfFramesMakeOneWhole) {
    EXPECT_EQ(Fps60_Halve(7), 7);
    EXPECT_EQ(Fps60_ScaleProduct(5, 13), 65 >> 5);
    At60Fps mode;
    for (i32 value : {0, 1, 7, -7, 1001, -32768}) {
        i32 halves = 0, products = 0;
        // The global counter drives the loop because the rounding depends on it: the two halves of
        // 7 must differ to add up to 7. Likewise 91 >> 5 is 2 in a single frame, but two frames
        // must give 182 >> 5, which is 5.
        for (Game().frameCount = 0; Game().frameCount < 2; ++Game().frameCount) {
            halves += Fps60_Halve(value);
            products += Fps60_ScaleProduct(value, 13);
        }
        EXPECT_EQ(halves, value);
        EXPECT_EQ(products, (2 * value * 13) >> 5);
    }
}

TEST(FixedMath, BlendIsAsFastAtTwiceTheFrames) {
    const i32 at30 = Math_BlendForFrameRate(0, 100000, 192, 64);
    EXPECT_EQ(at30, 25000);
    At60Fps mode;
    const i32 half = Math_BlendForFrameRate(0, 100000, 192, 64);
    // Simply halving the share of 64 in 256 would reach about 23437 after two frames, outside the
    // tolerance.
    EXPECT_NEAR(Math_BlendForFrameRate(half, 100000, 192, 64), at30, 500);
}

TEST(FixedMath, VelocitiesAndNormalsOfKarts) {
    At60Fps mode;
    LVec3 velocity{30000, 0, -40000};
    Game().frameTicks = 32;
    // The velocity is 50000 long. At 32 ticks it stays as it is, at 16 ticks it is scaled down to
    // 25000.
    Math_LimitVelocity(velocity, 25000);
    EXPECT_EQ(velocity.x, 30000);
    Game().frameTicks = 16;
    Math_LimitVelocity(velocity, 25000);
    EXPECT_EQ(velocity.x, 15000);
    EXPECT_EQ(velocity.z, -20000);

    SVec3 normal{1, 2, 3};
    // A zero vector has no direction, so the old normal stays.
    Math_SetNormal(normal, 0, 0, 0);
    EXPECT_EQ(normal.y, 2);
    Math_SetNormal(normal, 0, 3000000, -4000000);
    EXPECT_EQ(normal.y, 2457);
    EXPECT_EQ(normal.z, -3276);
}

namespace {
// Turns about z from x towards y, about x from y towards z, and about y from z towards x.
Matrix turned(int axis, i32 angle) {
    Matrix m{};
    // Taking the other two axes in cyclic order gives each turn the same sense; for axis 2 they
    // are 0 and 1.
    const int a = (axis + 1) % 3, b = (axis + 2) % 3;
    m.m[axis][axis] = 4096;
    m.m[a][a] = m.m[b][b] = i16(Math_Cos(angle));
    m.m[b][a] = i16(Math_Sin(angle));
    m.m[a][b] = i16(-Math_Sin(angle));
    return m;
}
Matrix product(const Matrix& left, const Matrix& right) {
    Matrix out{};
    for (int r = 0; r < 3; ++r)
        for (int c = 0; c < 3; ++c) {
            i32 sum = 0;
            for (int k = 0; k < 3; ++k) sum += left.m[r][k] * right.m[k][c];
            // Adding 2048 before the shift rounds to nearest, which keeps errors small over
            // several products.
            out.m[r][c] = i16((sum + 2048) >> 12);
        }
    return out;
}
}  // namespace

// For every order of the rotations, angles taken from a matrix must give the same matrix again.
TEST(FixedMath, EulerAnglesOfAMatrixMakeTheMatrixAgain) {
    std::mt19937 random(3);
    for (i32 order = 0; order < 24; ++order) {
        // Order 13, binary 1101, gives i = 1 and parity 1, hence j = 0 and k = 2. Bit 1 is clear,
        // so the last axis is k, and bit 0 swaps the first and third angle.
        const int i = order >> 3, parity = order >> 2 & 1;
        const int j = (i + 1 + parity) % 3, k = (i + 2 - parity) % 3;
        const int last = order & 2 ? i : k;
        for (int run = 0; run < 50; ++run) {
            const Matrix matrix = product(turned(0, i32(random())), product(turned(1, i32(random())), turned(2, i32(random()))));
            EulerAngles angles;
            Matrix_ToAngles(angles, matrix, order);
            ASSERT_EQ(angles.order, order);
            i32 first = angles.x, third = angles.z;
            if (order & 1) std::swap(first, third);
            const Matrix again = product(turned(last, third), product(turned(j, angles.y), turned(i, first)));
            // Compares matrices, not angles, because different sets of angles can describe the
            // same rotation.
            for (int r = 0; r < 3; ++r)
                for (int c = 0; c < 3; ++c) ASSERT_NEAR(again.m[r][c], matrix.m[r][c], 40) << "order " << order << " at " << r << ", " << c;
        }
    }
}

TEST(FixedMath, EulerAnglesWhereTwoAxesFallTogether) {
    EulerAngles angles;
    Matrix_ToAngles(angles, turned(0, 0), 0);
    EXPECT_EQ(angles.x, 0);
    EXPECT_EQ(angles.y, 0);
    EXPECT_EQ(angles.z, 0);
    // With y at a quarter turn, x and z turn about the same line and only their combination is
    // determined. The expected convention is z = 0.
    Matrix_ToAngles(angles, product(turned(1, 1024), turned(0, 300)), 0);
    EXPECT_EQ(angles.y, 1024);
    EXPECT_EQ(angles.z, 0);
}
