/*
 * Calculates with vectors and matrices in fixed point, where 4096 is one. Most functions load
 * registers of the geometry unit, run a command and read the result from `gte`. These registers
 * are shared, so a call overwrites what the last one left, and `GeomLib_ApplyCurrentRotation` and
 * `GeomLib_RotateLongVector` use whichever rotation was loaded last. The square root and the
 * matrix from angles are worked out with plain integers and leave the unit alone.
 */
#include "game/engine/geom_lib.h"
#include "game/engine/fixed_math.h"
#include "psx/gte/pgeo.h"
#include <algorithm>
#include <array>
#include <bit>
#include <cmath>

namespace {

// Index: the 8 highest bits of a number, 64 to 255. Value: 4096 x the square root of index / 64.
const auto RootTable = [] {
    // Entries below 64 stay 0; `GeomLib_SquareRoot` shifts its value so that it doesn't reach
    // them.
    std::array<u16, 256> table{};
    for (int i = 64; i < 256; i++) table[std::size_t(i)] = u16(std::sqrt(i / 64.0) * 4096);
    return table;
}();

constexpr u32 RotateIrUnshifted = 0x41E012;

void loadRotation(const Matrix& matrix) { std::copy_n(&matrix.m[0][0], 9, &gte.rt.m[0][0]); }
void loadIr(i32 x, i32 y, i32 z) {
    gte.ir[1] = i16(x);
    gte.ir[2] = i16(y);
    gte.ir[3] = i16(z);
}
LVec3 macVector() { return {gte.mac[1], gte.mac[2], gte.mac[3]}; }

void handOver(int first, int count, u32* screen) {
    for (int i = 0; i < count; i++) PreciseXY_HandOver(first + i, screen[i]);
}

u32 projectThree(const SVec3* points) {
    for (int i = 0; i < 3; i++) GeomLib_LoadVertex(i, points[i]);
    Gte_Execute(GteCommand::RTPT);
    return gte.flag;
}

// Multiplies the rotation in the geometry unit by `right`, column by column.
void multiply(const Matrix& right, Matrix& out) {
    // The product is collected here first, so `out` may be the same matrix as `right`, whose
    // columns are still being read.
    i16 product[3][3];
    for (int column = 0; column < 3; column++) {
        loadIr(right.m[0][column], right.m[1][column], right.m[2][column]);
        Gte_Execute(GteCommand::RotateIr);
        for (int row = 0; row < 3; row++) product[row][column] = gte.ir[row + 1];
    }
    std::copy_n(&product[0][0], 9, &out.m[0][0]);
}

using Rotation = std::array<std::array<i32, 3>, 3>;
Rotation aboutX(i32 angle) {
    const auto [s, c] = Math_SinCos(angle);
    return {{{4096, 0, 0}, {0, c, -s}, {0, s, c}}};
}
Rotation aboutY(i32 angle) {
    const auto [s, c] = Math_SinCos(angle);
    return {{{c, 0, s}, {0, 4096, 0}, {-s, 0, c}}};
}
Rotation aboutZ(i32 angle) {
    const auto [s, c] = Math_SinCos(angle);
    return {{{c, -s, 0}, {s, c, 0}, {0, 0, 4096}}};
}
Rotation operator*(const Rotation& a, const Rotation& b) {  // rounds down each of the three products, not their sum
    Rotation out{};
    for (std::size_t i = 0; i < 3; i++)
        for (std::size_t j = 0; j < 3; j++)
            for (std::size_t k = 0; k < 3; k++) out[i][j] += a[i][k] * b[k][j] >> 12;
    return out;
}
void store(const Rotation& rotation, Matrix& out) {
    for (std::size_t i = 0; i < 9; i++) out.m[i / 3][i % 3] = i16(rotation[i / 3][i % 3]);
}

}  // namespace

i32 GeomLib_SquareRoot(i32 value) {
    // Both values would count 32 leading zeros, and a shift by 32 is undefined.
    if (value == 0 || value == -1) return 0;
    // The shift is made even so that the root can be shifted back by half of it. For 100 it is 24,
    // the index is 100, the table gives 5120, and 5120 << 3 >> 12 is 10.
    const int shift = std::countl_zero(u32(value < 0 ? ~value : value)) & ~1;
    return i32(u32(RootTable[u32(value) << shift >> 24]) << (31 - shift) / 2 >> 12);
}

void GeomLib_LoadVertex(int slot, const SVec3& vertex) {
    if (Pgeo_Vertices()) PreciseVectorSlots[slot].valid = 0;
    gte.v[slot] = {vertex.x, vertex.y, vertex.z, 0};
}

// The unit projects three points at once, so the fourth needs a command of its own. That one moves
// the screen points up by a place and resets the flags, so the first three points and their flags
// must be fetched before it. The fourth point is then in place 2.
u32 GeomLib_ProjectQuad(const SVec3 (&points)[4], GeomProjection& out) {
    out.flag = projectThree(points);
    handOver(0, 3, out.screen);
    GeomLib_LoadVertex(0, points[3]);
    Gte_Execute(GteCommand::RTPS);
    handOver(2, 1, out.screen + 3);
    out.fade = gte.ir[0];
    out.flag |= gte.flag;
    return gte.sz[3] / 4;
}

void GeomLib_MatrixMulInto(const Matrix& a, const Matrix& b, Matrix& out) {
    loadRotation(a);
    multiply(b, out);
}

LVec3 GeomLib_ApplyMatrix(const Matrix& matrix, const SVec3& v) {
    loadRotation(matrix);
    return GeomLib_ApplyCurrentRotation(v);
}
// Takes the result from the 16-bit registers, while `GeomLib_ApplyMatrix` returns the 32-bit ones.
SVec3 GeomLib_ApplyMatrixShort(const Matrix& matrix, const SVec3& v) {
    GeomLib_ApplyMatrix(matrix, v);
    return {gte.ir[1], gte.ir[2], gte.ir[3]};
}
LVec3 GeomLib_ApplyMatrixToLong(const Matrix& matrix, const LVec3& v) {
    loadRotation(matrix);
    return GeomLib_RotateLongVector(v);
}
LVec3 GeomLib_ApplyCurrentRotation(const SVec3& v) {
    GeomLib_LoadVertex(0, v);
    Gte_Execute(GteCommand::RotateV0);
    return macVector();
}

// The geometry unit takes coordinates of 16 bits, so the vector is rotated as high x 32768 + low.
LVec3 GeomLib_RotateLongVector(const LVec3& v) {
    // Division and remainder both round towards zero, so the low part keeps the sign of the number
    // and fits in 16 bits. 100000 becomes 3 and 1696.
    loadIr(v.x / 32768, v.y / 32768, v.z / 32768);
    Gte_Execute(RotateIrUnshifted);
    const LVec3 high = macVector();
    loadIr(v.x % 32768, v.y % 32768, v.z % 32768);
    Gte_Execute(GteCommand::RotateIr);
    const LVec3 low = macVector();
    // The high part was rotated without the division by 4096, so 32768 / 4096 = 8 remains as its
    // factor. With an unturned matrix, 3 x 4096 x 8 + 1696 is 100000 again.
    return {high.x * 8 + low.x, high.y * 8 + low.y, high.z * 8 + low.z};
}

void GeomLib_MatrixFromAnglesYXZ(const SVec3& a, Matrix& out) { store(aboutY(a.y) * aboutX(a.x) * aboutZ(a.z), out); }
