/*
 * Builds, multiplies and inverts matrices in fixed point, where 4096 stands for one, and measures,
 * scales and projects vectors. The builders and multiplications also leave their rotation in
 * gte.rt, which Matrix_MultiplyStaged takes as its left factor. Vec_Rotate32 takes no matrix, so
 * the right one must be staged first; Matrix_InvertRigid doesn't stage its result.
 */
#include "game/engine/transform.h"
#include "game/engine/fixed_math.h"
#include "game/engine/geom_lib.h"
#include "game/engine/view/view_setup.h"
#include <cstring>

namespace {
constexpr i32 One = 4096;

void stage(const Matrix& matrix) { Gte_SetMatrix(gte.rt, matrix); }

void transpose(Matrix& matrix) {
    std::swap(matrix.m[0][1], matrix.m[1][0]);
    std::swap(matrix.m[0][2], matrix.m[2][0]);
    std::swap(matrix.m[1][2], matrix.m[2][1]);
}

LVec3 between(const SVec3& a, const SVec3& b) { return {b.x - a.x, b.y - a.y, b.z - a.z}; }
}  // namespace

void Matrix_FromAngles(Matrix& out, const SVec3& angles) {
    GeomLib_MatrixFromAnglesYXZ(angles, out);
    stage(out);
}

// Turns by the yaw, then by the smallest turn that takes the y axis to `up`.
void Matrix_FromUpAndYaw(Matrix& out, const SVec3& up, i32 yaw) {
    const auto [s, k] = Math_SinCos(yaw);
    const i32 a = up.x, b = up.y, c = up.z, height = One + b;
    LVec3 side;
    // When `up` points straight down, height is 0 and the divisions below would fail. The side
    // axis is reversed instead: for (0, -4096, 0), front is still (s, 0, k), as it is for an
    // upright `up`.
    if (height < 4) {
        side = {-k, 0, s};
    } else {
        const i32 across = a * k - c * s;  // dot product of `up` and the side axis before the turn, (k, 0, -s)
        // The product needs 64 bits: an `up` of (4096, 0, 0) with k = 4096 makes it 2^36, and side
        // becomes (0, -4096, 0).
        side = {k - i32(i64(a) * across / height / One), -across / One, -s - i32(i64(c) * across / height / One)};
    }
    const LVec3 front{(side.y * c - side.z * b) / One, (side.z * a - side.x * c) / One, (side.x * b - side.y * a) / One};
    // The columns are side, up and front. Only the rotation is copied, so out.t keeps its old
    // value.
    const i16 rows[3][3] = {{i16(side.x), up.x, i16(front.x)}, {i16(side.y), up.y, i16(front.y)}, {i16(side.z), up.z, i16(front.z)}};
    std::memcpy(out.m, rows, sizeof rows);
    stage(out);
}

// The product replaces `rotation` and stays staged, so a second call multiplies onto the first
// result.
void Matrix_MultiplyStaged(u32 rotation[5]) {
    Matrix left, right, out;
    std::memcpy(left.m, gte.rt.m, sizeof left.m);
    std::memcpy(right.m, rotation, sizeof right.m);
    GeomLib_MatrixMulInto(left, right, out);
    stage(out);
    std::memcpy(rotation, &gte.rt, sizeof gte.rt);
}

void Matrix_Compose(Matrix& out, const Matrix& left, const Matrix& right) {
    GeomLib_MatrixMulInto(left, right, out);
    stage(out);
}

// Valid only for a pure rotation, whose transpose is its inverse; a scaled matrix would come out
// wrong. The local copy lets `out` and `in` be the same matrix.
void Matrix_InvertRigid(Matrix& out, const Matrix& in) {
    Matrix inverse = in;
    transpose(inverse);
    const LVec3 moved = GeomLib_ApplyMatrixToLong(inverse, in.t);
    inverse.t = {-moved.x, -moved.y, -moved.z};
    out = inverse;
}

void Vec_Rotate32(const LVec3& in, LVec3& out) { out = GeomLib_RotateLongVector(in); }
void Vec_Rotate32By(const LVec3& in, LVec3& out, const Matrix& matrix) {
    stage(matrix);
    Vec_Rotate32(in, out);
}

i32 Vec_Length(const SVec3& v) { return Math_LengthFixed(v.x, v.y, v.z); }

// Returns the length from before the scaling. With length 500, (300, 0, 400) becomes (2457, 0,
// 3276); a zero vector stays as it is and gives 0.
i32 Vec_Normalize(SVec3& vector) {
    const i32 length = Vec_Length(vector);
    if (length == 0) return 0;
    const auto scaled = [length](i16 part) { return i16(part * One / length); };
    vector = {scaled(vector.x), scaled(vector.y), scaled(vector.z)};
    return length;
}

// Distance from `start` along the segment, not clamped: it is negative behind `start` and may
// exceed the segment's length. From (0, 0, 0) to (100, 0, 0), the point (30, 40, 0) gives 3000 /
// 100 = 30.
i32 Vec_ProjectOnSegment(const SVec3& start, const SVec3& end, const SVec3& point) {
    const LVec3 way = between(start, end), offset = between(start, point);
    const i32 length = Math_LengthFixed(way.x, way.y, way.z);
    if (length == 0) return 0;
    return i32((i64(offset.x) * way.x + i64(offset.y) * way.y + i64(offset.z) * way.z) / length);
}
