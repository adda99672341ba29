/*
 * Calculates colours, cut edges, visibility, texture coordinates and directions for the drawing
 * code. The functions stand alone, except that the frustum test depends on the view in
 * `viewStore`: it moves each point into that view and keeps the sides that all points so far lie
 * beyond.
 */
#include "game/draw/leaf_maths.h"
#include "game/engine/view/view_setup.h"

#include <cmath>
#include <cstring>

u32 Color_Lerp(u32 a, u32 b, i32 t) {
    u32 colour = 0;
    for (int shift = 0; shift < 24; shift += 8) {
        const i32 from = a >> shift & 0xFF, to = b >> shift & 0xFF;
        // The shift rounds down, also for negative steps: from 255 to 0 at 2048, -127.5 becomes
        // -128 and the result is 127.
        colour |= (u32(from + ((to - from) * t >> 12)) & 0xFF) << shift;
    }
    return colour;
}

void Clip_LerpToPlane(ClipVertex& out, const ClipVertex& inside, const ClipVertex& outside) {
    // With `inside` at 0 or above and `outside` below 0, the divisor can't be 0. Distances of 3
    // and -1 give 0.75.
    const float t = inside.distance / (inside.distance - outside.distance);
    const auto between = [&](float ClipVertex::*part) { return inside.*part + (outside.*part - inside.*part) * t; };
    using V = ClipVertex;
    out = {between(&V::x), between(&V::y), between(&V::z), 0, between(&V::r), between(&V::g), between(&V::b), between(&V::u), between(&V::v)};
}

namespace {
LVec3 toView(const SVec3& point) {
    const auto& [m, pad, translation] = viewStore.matrix;
    const auto row = [&](int i, i32 offset) {
        return i32((i64(m[i][0]) * point.x + i64(m[i][1]) * point.y + i64(m[i][2]) * point.z + (i64(offset) << 12)) >> 12);
    };
    return {row(0, translation.x), row(1, translation.y), row(2, translation.z)};
}

u32 sidesOf(const LVec3& point) {
    const i64 x = i64(viewStore.projectionDistance) * point.x, y = i64(viewStore.projectionDistance) * point.y;
    const i64 right = i64(viewStore.halfWidth) * point.z, bottom = i64(viewStore.halfHeight) * point.z;
    u32 sides = 0;
    if (NearestPart * i64(point.z) < viewStore.nearDepth) sides |= ViewSide::Near;
    // Multiplying by z instead of dividing also works at and behind the eye, where a point can be
    // beyond right and left at once.
    if (right < x) sides |= ViewSide::Right;
    if (x < -right) sides |= ViewSide::Left;
    if (bottom < y) sides |= ViewSide::Bottom;
    if (y < -bottom) sides |= ViewSide::Top;
    return sides;
}
}  // namespace

FrustumResult Gte_FrustumCullTest(const ProjVertex* const* points, int count) {
    u32 sides = ViewSide::All;
    // A point that isn't beyond a side clears its bit, and the loop ends when none is left. With
    // no points all sides stay set, which counts as not visible.
    for (int i = 0; i < count && sides; ++i) sides &= sidesOf(toView(points[i]->position));
    return {sides};
}

bool Quad_AllVertexFlagsSet(const ProjVertex* const (&corners)[4]) {
    return corners[0]->tooNear && corners[1]->tooNear && corners[2]->tooNear && corners[3]->tooNear;
}

FaceFlags Face_CombineVertexFlags(const ProjVertex* const (&corners)[4], u32 mask) {
    u32 colour[4];
    for (int i = 0; i < 4; ++i) std::memcpy(&colour[i], corners[i]->colour, sizeof colour[i]);
    const u32 shared = colour[1] | colour[2];
    const u32 triangles = (colour[0] | shared ? 4 : 0) | (shared | colour[3] ? 8 : 0);
    return {triangles & mask, colour[0] | shared | colour[3]};
}

void Prim_SplitQuadUVs(VertexBlock& block) {
    static constexpr u8 Edges[5][2] = {{0, 1}, {0, 2}, {1, 2}, {1, 3}, {2, 3}};
    for (int i = 0; i < 5; ++i) {
        const u32 a = block.vertex[Edges[i][0]].attribute, b = block.vertex[Edges[i][1]].attribute;
        // u and v are averaged apart, so that no carry from u reaches v.
        const u32 u = ((a & 0xFF) + (b & 0xFF)) / 2, v = ((a >> 8) + (b >> 8)) / 2;
        block.vertex[4 + i].attribute = u16(v << 8 | u);
    }
}

bool Vec3_NormalizedNegated(const LVec3& vector, SVec3& out) {
    const double x = vector.x, y = vector.y, z = vector.z;
    const double length = std::sqrt(x * x + y * y + z * z);
    // A vector of whole numbers is shorter than 1 only if all parts are 0, so this also prevents a
    // division by 0.
    if (length < 1) return false;
    out = {i16(-x * 4096 / length), i16(-y * 4096 / length), i16(-z * 4096 / length)};
    return true;
}
