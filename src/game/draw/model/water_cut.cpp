/*
 * Splits a model's triangle at the water line and gives the parts above and below their own look
 * and ordering table base. Model_SplitTriangleAtWater finds the corner that is alone on its side,
 * emitCut makes the two points on the line and three pieces, and emitPiece applies the look and
 * emits each piece. Callers must have set position, colour, distance and screen point of the
 * corners; false from any step means a full arena and ends the work.
 */
#include "game/draw/model/water_cut.h"

#include "game/draw/model/model_triangle.h"
#include "game/draw/model_modes.h"
#include "game/engine/geom_lib.h"

void Vertex_SplitAtWater(const ModelDrawContext& context, CutVertex& out, const CutVertex& a, const CutVertex& b) {
    // Both ends must lie on different sides, or the divisor can be zero. With the line at 100, a
    // at 80 and b at 120, the share is 20 * 0x10000 / 40 = 0x8000, half way; x from 10 to 30 then
    // gives 20.
    const i32 part = i32(i64(a.below) * 0x10000 / (b.position.y - a.position.y));  // share of the way from a to b; 0x10000 is b
    const auto between = [&](i32 from, i32 to) { return from + i32(i64(to - from) * part >> 16); };
    const auto channel = [&](u32 from, u32 to, int shift) { return (u32(between(i32(from >> shift & 255), i32(to >> shift & 255))) & 255) << shift; };
    // The height is set exactly, not interpolated, so rounding can't move the point off the line.
    out.position = {i16(between(a.position.x, b.position.x)), context.view->spriteHeight, i16(between(a.position.z, b.position.z))};
    out.uv = u16(channel(a.uv, b.uv, 0) | channel(a.uv, b.uv, 8));
    out.colour = channel(a.colour, b.colour, 0) | channel(a.colour, b.colour, 8) | channel(a.colour, b.colour, 16);
    if (context.instance->splitColourMode == ModelMode::WhiteLine) out.colour = 0xFFFFFF;
    out.below = 0;
    GeomLib_LoadVertex(0, out.position);
    Gte_Execute(GteCommand::RTPS);
    Gte_NewestPoint(out.screen);
}

namespace {

struct Piece {
    CutVertex corner[3];
    i32 below;  // 0 or more: the piece is below the water line
};

void darken(const Instance& instance, Piece& piece) {
    // The mask removes bits that the shift moves in from the neighbouring channel: 0x818181
    // shifted by 1 is 0x40C0C0, and the mask 0x7F7F7F makes it 0x404040.
    for (CutVertex& v : piece.corner) v.colour = (v.colour >> (instance.colourShift & 31)) & instance.colourMask;
}

void shimmer(Piece& piece) {  // darkens the piece to three quarters of its brightness, and moves it 3 pixels to the right
    constexpr i32 Aside = 3;
    for (CutVertex& v : piece.corner) {
        const u32 half = (v.colour >> 1) & 0x7F7F7F;
        // Half plus a quarter: 0x808080 becomes 0x404040 + 0x202020 = 0x606060.
        v.colour = half + ((half >> 1) & 0x7F7F7F);
        v.screen.xy.x = i16(v.screen.xy.x + Aside);
        v.screen.precise.x += Aside;
        // The key repeats the packed screen point, so it must be set after x has moved.
        v.screen.precise.key = v.screen.xy.word;
    }
}

bool applyLook(const Instance& instance, Piece& piece) {  // false: the piece isn't drawn
    // The sign of colourShift chooses the side: 0 or more means below the line, negative means
    // above.
    const bool below = piece.below >= 0, sameSide = below == (instance.colourShift >= 0);
    switch (instance.textureMode) {
    case ModelMode::DarkBelow:
        if (below) darken(instance, piece);
        return true;
    case ModelMode::OnlyBelow:
        if (below) darken(instance, piece);
        return below;
    case ModelMode::OneSide: return sameSide;
    case ModelMode::Shimmer:
        if (sameSide) shimmer(piece);
        return true;
    default: return !below;
    }
}

bool emitPiece(const ModelDrawContext& context, const ModelTriangle& whole, Piece piece) {
    const u32 otBase = piece.below < 0 ? context.view->otBase : context.view->otBaseReflected;
    if (whole.mirrored && piece.below < 0) return true;  // a reflection is only drawn below the water or the reflecting floor
    if (!applyLook(*context.instance, piece)) return true;
    ModelTriangle triangle = whole;
    triangle.cut = true;
    for (int i = 0; i < 3; ++i) {
        const CutVertex& v = piece.corner[i];
        triangle.colour[i] = v.colour;
        triangle.texture[i] = (whole.texture[i] & 0xFFFF0000) | v.uv;
        // The stored points are loaded without a new projection, which keeps the sideways shift
        // made by shimmer.
        Gte_SetPoint(i, v.screen);
    }
    return Model_EmitTriangleAt(context, triangle, otBase);
}

// `lone` is alone on its side of the water. The corners must keep their order, or the triangle turns over.
bool emitCut(const ModelDrawContext& context, const ModelTriangle& triangle, const CutVertex& lone, const CutVertex& b, const CutVertex& c) {
    CutVertex atB, atC;
    Vertex_SplitAtWater(context, atB, lone, b);
    Vertex_SplitAtWater(context, atC, lone, c);
    // The side with two corners is a quad, drawn as two triangles. All pieces share the same two
    // cut points, so they meet without a gap.
    return emitPiece(context, triangle, {{lone, atB, atC}, lone.below}) && emitPiece(context, triangle, {{b, c, atC}, b.below}) &&
           emitPiece(context, triangle, {{b, atC, atB}, b.below});
}
}  // namespace

bool Model_SplitTriangleAtWater(const ModelDrawContext& context, const ModelTriangle& triangle, CutVertex (&corner)[3]) {
    for (int i = 0; i < 3; ++i) corner[i].uv = u16(triangle.texture[i]);
    const auto& [a, b, c] = corner;
    // A corner exactly on the line, at distance 0, counts as below.
    const bool sideA = a.below < 0, sideB = b.below < 0, sideC = c.below < 0;
    if (sideA == sideB && sideB == sideC) return emitPiece(context, triangle, {{a, b, c}, a.below});
    if (sideB == sideC) return emitCut(context, triangle, a, b, c);
    // The corners are rotated, not swapped: b, c, a runs the same way round as a, b, c.
    if (sideA == sideC) return emitCut(context, triangle, b, c, a);
    return emitCut(context, triangle, c, a, b);
}
