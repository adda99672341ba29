/*
 * Does integer trigonometry, roots, interpolation and conversion of rotations, with 4096 units for
 * a full turn and 4096 for 1.0. Sines and arctangents come from tables that are built at compile
 * time for a quarter and an eighth of a turn; symmetry supplies the rest. Some functions also read
 * the frame's ticks, its parity or `fps60Mode`, to fit steps to the frame rate.
 */
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"

#include <array>
#include <cmath>

namespace {
constexpr i32 One = 4096, HalfTurn = 2048, QuarterTurn = 1024;
constexpr i32 AngleMask = 0xFFF;
constexpr double Pi = 3.14159265358979323846;

struct Wave {
    double sine, cosine;
};
// Uses basic arithmetic only, so that every compiler makes the same tables.
constexpr Wave waveAt(double angle) {
    const double x = angle * 2 * Pi / 4096;
    Wave wave{0, 0};
    double term = 1;
    // Sums the power series: even terms belong to the cosine, odd ones to the sine, and the sign
    // changes after every two terms. Up to a quarter turn, 28 terms are more than a double can
    // resolve.
    for (int n = 0; n < 28; ++n) {
        const double sign = n & 2 ? -1 : 1;
        (n & 1 ? wave.sine : wave.cosine) += sign * term;
        term = term * x / (n + 1);
    }
    return wave;
}

struct SineEntry {
    i16 sine, cosine;
};
constexpr auto SineTable = [] {
    std::array<SineEntry, QuarterTurn> table{};
    for (int angle = 0; angle < QuarterTurn; ++angle) {
        const Wave wave = waveAt(angle);
        // The conversion cuts off fractions, so 4095.995 becomes 4095. The full 4096 comes only
        // from the cosine of entry 0.
        table[angle] = {i16(One * wave.sine), i16(One * wave.cosine)};
    }
    return table;
}();

// Entry r is the angle with the tangent r / 1024, rounded.
constexpr auto ArctangentTable = [] {
    std::array<i16, 1025> table{};
    int angle = 0;
    for (int r = 0; r <= 1024; ++r) {
        // `angle` is carried from entry to entry, because the tangent only grows. It advances
        // while the tangent half a unit further on is still at most r / 1024, which rounds to the
        // nearest angle; entry 1 becomes 1.
        for (Wave next = waveAt(angle + 0.5); next.sine * 1024 <= next.cosine * r; next = waveAt(angle + 0.5)) ++angle;
        table[r] = i16(angle);
    }
    return table;
}();
static_assert(SineTable[1023].sine == 4095 && SineTable[1023].cosine == 6 && ArctangentTable[1024] == 512);

// For large values, std::sqrt can be off by one, which the loops correct.
u32 rootOf(u64 value) {
    // Without the limit, a value close to 2^64 would give the root 2^32, whose square wraps to 0.
    u64 root = std::min<u64>(u64(std::sqrt(double(value))), 0xFFFFFFFFu);
    while (root * root > value) --root;
    while (root < 0xFFFFFFFFu && (root + 1) * (root + 1) <= value) ++root;
    return u32(root);
}

// Negating as unsigned also works for the lowest `i32`, which has no positive counterpart.
u32 magnitude(i32 value) { return value < 0 ? 0u - u32(value) : u32(value); }

// If `small * 1024` could overflow, `large` is divided instead.
u32 ratio1024(u32 small, u32 large) {
    constexpr u32 Large = 1u << 21;
    return small < Large ? small * 1024 / large : small / (large >> 10);
}

bool isSecondHalfFrame() { return Game().frameCount & 1; }
}  // namespace

// The low 10 bits choose the entry, bit 1024 swaps sine for cosine, and bit 2048 negates. Angle
// 3072 reads entry 0, takes the cosine 4096 and returns -4096. Negative angles and those beyond a
// turn wrap by the masks.
i32 Math_Sin(i32 angle) {
    const SineEntry& entry = SineTable[angle & 0x3FF];
    const i32 value = angle & QuarterTurn ? entry.cosine : entry.sine;
    return angle & HalfTurn ? -value : value;
}

i32 Math_Cos(i32 angle) { return Math_Sin(angle + QuarterTurn); }

SinCos Math_SinCos(i32 angle) { return {Math_Sin(angle), Math_Cos(angle)}; }

// Always divides the smaller side by the larger, so an eighth of a turn in the table is enough.
// For y = 1 and x = -1 the first step gives 1024 - 512 = 512, and the mirroring 2048 - 512 = 1536,
// which is 135 degrees.
i32 Math_Atan2(i32 y, i32 x) {
    if (x == 0 && y == 0) return 0;
    const u32 height = magnitude(y), width = magnitude(x);
    i32 angle = height < width ? ArctangentTable[ratio1024(height, width)] : QuarterTurn - ArctangentTable[ratio1024(width, height)];
    if (x < 0) angle = HalfTurn - angle;
    return y < 0 ? -angle : angle;
}

u32 Math_SquareRoot(u32 value) { return u32(std::sqrt(double(value))); }  // a double is precise enough for every 32-bit value

RootRemainder Math_SqrtRem(u32 value, int shift) {
    const u64 shifted = u64(value) << shift;
    const u32 root = rootOf(shifted);
    return {root, shifted - u64(root) * root};
}

// Each square is at most 2^62, so the sum of three fits into `u64` but not into `i64`.
i32 Math_LengthFixed(i32 x, i32 y, i32 z) { return i32(rootOf(u64(i64(x) * x) + u64(i64(y) * y) + u64(i64(z) * z))); }

i32 Math_StepToward(i32 target, i32 current, i32 step) {
    if (current < target) return std::min(current + step, target);
    return std::max(current - step, target);
}

// `rate` is the largest turn in 32 ticks: a rate of 64 allows 32 units in a frame of 16 ticks. Its
// sign doesn't matter, and the result lies between 0 and 4095.
i32 Angle_StepToward(i32 angle, i32 target, i32 rate) {
    const i32 step = (rate * Game().frameTicks) >> 5;
    const i32 turn = Angle_Signed(target - angle);
    return (angle + std::clamp(turn, -std::abs(step), std::abs(step))) & AngleMask;
}

// The division is reached only if x0 < x < x1, so equal or swapped limits can't divide by zero.
i32 Math_InterpolateClamped(i32 x, i32 x0, i32 x1, i32 y0, i32 y1) {
    if (x <= x0) return y0;
    if (x >= x1) return y1;
    return y0 + i32((i64(x) - x0) * (i64(y1) - y0) / (i64(x1) - x0));
}

// Rises from 0 to 4096, slowly at both ends; x = n / 2 gives 2048. The two tests also cover n <= 0
// before the division. `x * HalfTurn` must fit into an `i32`.
i32 Math_EaseHalfSine(i32 x, i32 n) {
    if (x < 0) return 0;
    if (x >= n) return One;
    return (One + Math_Sin(x * HalfTurn / n - QuarterTurn)) / 2;
}

// At 60 fps, two successive frames add up to exactly `value`: 5 becomes 2 in an even frame and 3
// in an odd one.
i32 Fps60_Halve(i32 value) {
    if (!fps60Mode) return value;
    return isSecondHalfFrame() ? value - value / 2 : value / 2;
}

// Two frames with the same product add up to (2 * product) >> 5, so no fraction is lost twice. A
// product of 48 gives 2 and then 1, together 3.
i32 Fps60_ScaleProduct(i32 a, i32 b) {
    const i32 product = a * b;
    if (!fps60Mode || isSecondHalfFrame()) return product >> 5;
    return ((2 * product) >> 5) - (product >> 5);
}

i32 Math_BlendForFrameRate(i32 a, i32 b, i32 weightA, i32 weightB) {
    if (fps60Mode) {
        // The blend runs twice as often at 60 fps, so `a` keeps the square root of its share each
        // time, rounded to the nearest. Weights 64 and 192 become 128 and 128: after two frames, a
        // quarter of `a` and three quarters of `b` remain, as after one frame at 30 fps.
        const auto [root, remainder] = Math_SqrtRem(u32(weightA), 8);
        weightA = i32(root) + (remainder > root);
        weightB = (weightA / 2 + weightB * 256 + 128) / (weightA + 256);
    }
    return (a * weightA + b * weightB) >> 8;
}

void Math_LimitVelocity(LVec3& velocity, i32 limit) {
    constexpr i32 TicksAt30Fps = 32;
    // Frames of 32 ticks or more keep their velocity, even above the limit.
    if (Game().frameTicks >= TicksAt30Fps) return;
    const i32 length = Math_LengthFixed(velocity.x, velocity.y, velocity.z);
    if (length <= limit) return;
    for (i32* part : {&velocity.x, &velocity.y, &velocity.z}) *part = i32(i64(*part) * limit / length);
}

// Scales the vector to the length 4096. A zero vector has no direction, so `normal` then keeps its
// old value.
void Math_SetNormal(SVec3& normal, i32 x, i32 y, i32 z) {
    const i64 length = Math_LengthFixed(x, y, z);
    if (length > 0) normal = {i16(i64(x) * One / length), i16(i64(y) * One / length), i16(i64(z) * One / length)};
}

void Matrix_ToAngles(EulerAngles& out, const Matrix& matrix, i32 order) {
    enum { RotatingAxes = 1, FirstAxisTwice = 2, OddParity = 4 };
    static constexpr u8 SafeAxis[4] = {0, 1, 2, 0}, NextAxis[4] = {1, 2, 0, 1};
    constexpr i32 ShortestLength = 17;  // in 1/4096; below this length there is a gimbal lock: the first and the third angle turn about the same axis
    const auto& m = matrix.m;
    const int parity = order & OddParity ? 1 : 0;
    // Bits 3 and 4 of `order` choose the first axis, and parity decides which of the other two
    // comes next. Order 0 gives the axes 0, 1, 2; with `OddParity` they are 0, 2, 1.
    const int i = SafeAxis[(order >> 3) & 3], j = NextAxis[i + parity], k = NextAxis[i + 1 - parity];
    const auto lengthOf = [](i32 u, i32 v) { return i32(Math_SquareRoot(u32(u * u) + u32(v * v))); };

    i32 x, y, z;
    const bool twice = order & FirstAxisTwice;
    const i32 length = twice ? lengthOf(m[i][j], m[i][k]) : lengthOf(m[i][i], m[j][i]);
    y = twice ? Math_Atan2(length, m[i][i]) : Math_Atan2(-m[k][i], length);
    if (length < ShortestLength) {
        x = Math_Atan2(-m[j][k], m[j][j]);
        // Only the combined turn about the shared axis can be known here, so the first angle takes
        // all of it.
        z = 0;
    } else if (twice) {
        x = Math_Atan2(m[i][j], m[i][k]);
        z = Math_Atan2(m[j][i], -m[k][i]);
    } else {
        x = Math_Atan2(m[k][j], m[k][k]);
        z = Math_Atan2(m[j][i], m[i][i]);
    }
    if (parity) x = -x, y = -y, z = -z;
    // Rotating axes are handled as fixed ones in reverse order, so the outer angles change places.
    if (order & RotatingAxes) std::swap(x, z);
    out = {i16(x), i16(y), i16(z), i16(order)};
}

void Pose_Lerp(SVec3& outPosition, SVec3& outAngles, const SVec3& positionA, const SVec3& anglesA, const SVec3& positionB, const SVec3& anglesB, i32 t) {
    const auto between = [t](i16 a, i16 b) { return i16(a + ((b - a) * t >> 12)); };
    // Angles take the short way round: from 4000 to 100 the difference is 196, not -3900, and t =
    // 2048 gives 4098, which wraps to 2.
    const auto turn = [t](i16 a, i16 b) {
        const i32 shortWay = Angle_Signed(b - a);
        return i16((a + (shortWay * t >> 12)) & AngleMask);
    };
    outPosition = {between(positionA.x, positionB.x), between(positionA.y, positionB.y), between(positionA.z, positionB.z)};
    outAngles = {turn(anglesA.x, anglesB.x), turn(anglesA.y, anglesB.y), turn(anglesA.z, anglesB.z)};
}
