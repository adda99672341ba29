#include "game/engine/geom_lib.h"
#include "game/engine/fixed_math.h"
#include "psx/gte/register_moves.h"
#include <algorithm>
#include <array>
#include <bit>
#include <cmath>

namespace {

// 4096 x the root of i / 64, rounded down.
const auto RootTable = [] {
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

GteColour light(u32 command, GteColour colour, i16 fade) {
    gte.rgbc = colour;
    gte.ir[0] = fade;
    Gte_Execute(command);
    return gte.rgb[2];
}

void lightThree(u32 command, const SVec3 (&normals)[3], GteColour (&out)[3]) {
    for (int i = 0; i < 3; i++) GeomLib_LoadVertex(i, normals[i]);
    Gte_Execute(command);
    std::copy_n(gte.rgb, 3, out);
}

void handOver(int first, int count, u32* screen) {
    for (int i = 0; i < count; i++) PreciseXY_HandOver(first + i, screen[i]);
}

u32 projectThree(const SVec3* points) {
    for (int i = 0; i < 3; i++) GeomLib_LoadVertex(i, points[i]);
    Gte_Execute(GteCommand::RTPT);
    return gte.flag;
}

// The unit's rotation x right, column by column.
void multiply(const Matrix& right, Matrix& out) {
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
Rotation operator*(const Rotation& a, const Rotation& b) {  // each product is shifted by itself
    Rotation out{};
    for (std::size_t i = 0; i < 3; i++)
        for (std::size_t j = 0; j < 3; j++)
            for (std::size_t k = 0; k < 3; k++) out[i][j] += a[i][k] * b[k][j] >> 12;
    return out;
}
void store(const Rotation& rotation, Matrix& out) {
    for (std::size_t i = 0; i < 9; i++) out.m[i / 3][i % 3] = i16(rotation[i / 3][i % 3]);
}
void turn(const Rotation& left, Matrix& matrix) {
    Rotation right;
    for (std::size_t i = 0; i < 9; i++) right[i / 3][i % 3] = matrix.m[i / 3][i % 3];
    store(left * right, matrix);
}

}  // namespace

i32 GeomLib_SquareRoot(i32 value) {
    if (value == 0 || value == -1) return 0;
    const int shift = std::countl_zero(u32(value < 0 ? ~value : value)) & ~1;
    return i32(u32(RootTable[u32(value) << shift >> 24]) << (31 - shift) / 2 >> 12);
}

// --- projection ---

void GeomLib_LoadVertex(int slot, const SVec3& vertex) {
    if (Pgeo_Vertices()) PreciseVectorSlots[slot].valid = 0;
    gte.v[slot] = {vertex.x, vertex.y, vertex.z, 0};
}

u32 GeomLib_ProjectTriangle(const SVec3 (&points)[3], GeomProjection& out) {
    out.flag = projectThree(points);
    for (int i = 0; i < 3; i++) out.screen[i] = Gte_ReadDataRegister(12 + i);
    out.fade = gte.ir[0];
    return gte.sz[3] / 4;
}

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

i32 GeomLib_ProjectQuadCullAverage(const SVec3 (&points)[4], GeomProjection& out, u32& depth) {
    projectThree(points);
    Gte_Execute(GteCommand::NCLIP);
    const i32 facing = gte.mac[0];
    if (facing <= 0) return facing;
    handOver(0, 3, out.screen);
    GeomLib_LoadVertex(0, points[3]);
    Gte_Execute(GteCommand::RTPS);
    handOver(2, 1, out.screen + 3);
    out.fade = gte.ir[0];
    out.flag = gte.flag;
    Gte_Execute(GteCommand::AVSZ4);
    depth = gte.otz;
    return facing;
}

i32 GeomLib_NormalClip(u32 a, u32 b, u32 c) {
    const u32 words[3] = {a, b, c};
    for (int i = 0; i < 3; i++) Gte_WriteDataRegister(words[i], 12 + i);
    Gte_Execute(GteCommand::NCLIP);
    return gte.mac[0];
}

// --- light ---

GteColour GeomLib_LightNormal(const SVec3& normal) {
    GeomLib_LoadVertex(0, normal);
    return light(0xC8041E, gte.rgbc, gte.ir[0]);
}
void GeomLib_LightNormal3(const SVec3 (&normals)[3], GteColour (&out)[3]) { lightThree(0xD80420, normals, out); }
GteColour GeomLib_LightNormalDepth(const SVec3& normal, GteColour colour, i16 fade) {
    GeomLib_LoadVertex(0, normal);
    return light(0xE80413, colour, fade);
}
GteColour GeomLib_LightNormalColour(const SVec3& normal, GteColour colour) {
    GeomLib_LoadVertex(0, normal);
    return light(0x108041B, colour, gte.ir[0]);
}
void GeomLib_LightNormalColour3(const SVec3 (&normals)[3], GteColour colour, GteColour (&out)[3]) {
    gte.rgbc = colour;
    lightThree(0x118043F, normals, out);
}
GteColour GeomLib_DepthCueColour(GteColour colour, i16 fade) { return light(GteCommand::DPCS, colour, fade); }
GteColour GeomLib_ColourDepthCue(const LVec3& lit, GteColour colour, i16 fade) {
    loadIr(lit.x, lit.y, lit.z);
    return light(0x1280414, colour, fade);
}
GteColour GeomLib_ColourColour(const LVec3& lit, GteColour colour) {
    loadIr(lit.x, lit.y, lit.z);
    return light(0x138041C, colour, gte.ir[0]);
}
LVec3 GeomLib_LightMatrixApply(const SVec3& normal) {
    GeomLib_LoadVertex(0, normal);
    Gte_Execute(0x4A6412);
    return {gte.ir[1], gte.ir[2], gte.ir[3]};
}

// --- matrices ---

void GeomLib_MatrixMulInto(const Matrix& a, const Matrix& b, Matrix& out) {
    loadRotation(a);
    multiply(b, out);
}
void GeomLib_MatrixMulLeft(Matrix& a, const Matrix& b) {
    GeomLib_MatrixMulInto(a, b, a);
    a.t = {};
}
void GeomLib_MatrixMulRight(const Matrix& a, Matrix& b) {
    GeomLib_MatrixMulInto(a, b, b);
    b.t = {};
}
void GeomLib_RotateRows(Matrix& matrix) {
    for (i16(&row)[3] : matrix.m) {
        GeomLib_ApplyCurrentRotation({row[0], row[1], row[2]});
        for (int i = 0; i < 3; i++) row[i] = gte.ir[i + 1];
    }
}

static void composeAround(const Matrix& a, const Matrix& b, const LVec3& moved, Matrix& out) {
    const LVec3 own = a.t;
    multiply(b, out);
    out.t = {moved.x + own.x, moved.y + own.y, moved.z + own.z};
}
void GeomLib_ComposeMatrix(const Matrix& a, const Matrix& b, Matrix& out) {
    composeAround(a, b, GeomLib_ApplyMatrix(a, {i16(b.t.x), i16(b.t.y), i16(b.t.z)}), out);
}
void GeomLib_ComposeMatrixLong(const Matrix& a, const Matrix& b, Matrix& out) { composeAround(a, b, GeomLib_ApplyMatrixToLong(a, b.t), out); }

LVec3 GeomLib_ApplyMatrix(const Matrix& matrix, const SVec3& v) {
    loadRotation(matrix);
    return GeomLib_ApplyCurrentRotation(v);
}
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

// In two parts, since the unit takes 16 bits: v = high x 32768 + low, both with the sign of v.
LVec3 GeomLib_RotateLongVector(const LVec3& v) {
    loadIr(v.x / 32768, v.y / 32768, v.z / 32768);
    Gte_Execute(RotateIrUnshifted);
    const LVec3 high = macVector();
    loadIr(v.x % 32768, v.y % 32768, v.z % 32768);
    Gte_Execute(GteCommand::RotateIr);
    const LVec3 low = macVector();
    return {high.x * 8 + low.x, high.y * 8 + low.y, high.z * 8 + low.z};
}

void GeomLib_ScaleMatrixRows(Matrix& matrix, const LVec3& factors) {
    const i32 factor[3] = {factors.x, factors.y, factors.z};
    for (int i = 0; i < 3; i++)
        for (i16& entry : matrix.m[i]) entry = i16(entry * factor[i] >> 12);
}

void GeomLib_MatrixFromAnglesXYZ(const SVec3& a, Matrix& out) { store(aboutX(a.x) * aboutY(a.y) * aboutZ(a.z), out); }
void GeomLib_MatrixFromAnglesYXZ(const SVec3& a, Matrix& out) { store(aboutY(a.y) * aboutX(a.x) * aboutZ(a.z), out); }
void GeomLib_MatrixFromAnglesStepwise(const SVec3& a, Matrix& out) { store(aboutZ(a.z) * (aboutY(a.y) * aboutX(a.x)), out); }
void GeomLib_RotateMatrixX(i32 angle, Matrix& matrix) { turn(aboutX(angle), matrix); }
void GeomLib_RotateMatrixY(i32 angle, Matrix& matrix) { turn(aboutY(angle), matrix); }
void GeomLib_RotateMatrixZ(i32 angle, Matrix& matrix) { turn(aboutZ(angle), matrix); }

// --- settings ---

void Geom_Init() {
    gte.ofx = gte.ofy = 0;
    gte.h = 1000;
    gte.dqa = -98;
    gte.dqb = 340;
    gte.zsf3 = 341;
    gte.zsf4 = 256;
}
void Geom_SetOffset(i32 x, i32 y) {
    gte.ofx = x << 16;
    gte.ofy = y << 16;
}
void Geom_SetScreen(i32 distance) { gte.h = u16(distance); }

static void setColour(i32 (&registers)[3], i32 r, i32 g, i32 b) {
    registers[0] = r << 4;
    registers[1] = g << 4;
    registers[2] = b << 4;
}
void GeomLib_SetBackColour(i32 r, i32 g, i32 b) { setColour(gte.bk, r, g, b); }
void GeomLib_SetFarColour(i32 r, i32 g, i32 b) { setColour(gte.fc, r, g, b); }

i32 GeomLib_SetFogStart(i32 start, i32 distance) {
    gte.dqb = 0x1400000;
    gte.dqa = i16(start * -320 / distance);
    return gte.dqa;
}
void GeomLib_SetFogRange(i32 start, i32 end, i32 distance) {
    const i32 range = end - start;
    if (range < 100) return;
    gte.dqa = i16(std::clamp(-start * end / range * 256 / distance, -0x7FFF, 0x7FFF));
    gte.dqb = (end * 4096 / range) << 12;
}
