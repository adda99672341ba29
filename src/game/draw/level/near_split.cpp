/*
 * Draws a quad whole or, where corners are near, as smaller pieces. `drawPiece` and `drawShape`
 * call each other: the first looks for near corners and picks a shape, the second culls the pieces
 * of that shape and hands the rest back, until a piece has no near corner or was divided twice.
 * `emitPiece` then makes a polygon of it. Texture words, cell table and orientation come from the
 * level's scratchpad, so they must be set for the quad beforehand.
 */
#include "game/draw/level/near_split.h"

#include "game/draw/leaf_maths.h"
#include "game/draw/level/block_points.h"

#include <algorithm>

namespace {
constexpr int Levels = 2;
constexpr u32 NoCell = ~0u;

struct Piece {
    LevelQuad quad;
    u32 triangles;
    int level;  // how often the given quad was divided
    u32 cell;   // offset of the texture cell, in bytes; NoCell: none
};

void emitPolygon(const QuadDrawing& drawing, const TexturedCorner* corner, int count, const PolygonTexture& texture) {
    const auto any = [&](u8 ProjVertex::*flag) { return std::any_of(corner, corner + count, [flag](const TexturedCorner& c) { return c.vertex->*flag; }); };
    const auto all = [&](u8 ProjVertex::*flag) { return std::all_of(corner, corner + count, [flag](const TexturedCorner& c) { return c.vertex->*flag; }); };
    if (drawing.nearPlane && any(&ProjVertex::isNear)) {
        if (all(&ProjVertex::tooNear)) return;
        const LevelScratch& scratch = Scratch().level;
        const u32 faces = (scratch.blockFlags & BothFaces) | (scratch.quadOrient & QuadOrder::Flipped ? NearRecord::Flipped : 0);
        return NearRecord_Emit(drawing.entry, corner, count, texture, drawing.translucent ? NearRecord::BothFaces : faces);
    }
    const Blending blending = drawing.translucent ? Blending::Always : Blending::ByTexture;
    if (count == 4)
        Prim_EmitTexturedQuad(drawing.arena, drawing.entry, {corner[0], corner[1], corner[2], corner[3]}, texture, blending);
    else
        Prim_EmitTexturedTriangle(drawing.arena, drawing.entry, {corner[0], corner[1], corner[2]}, texture, blending);
}

// Only pieces that were divided twice have a cell of their own; the others keep the coordinates of
// their corners. A mirrored quad takes its cells from a second set, `mirroredCells` bytes further
// on.
const TextureLayout* cellOf(const QuadDrawing& drawing, const Piece& piece) {
    const LevelScratch& scratch = Scratch().level;
    if (piece.level < Levels || piece.cell == NoCell || !scratch.subUvTable) return nullptr;
    const u32 mirrored = scratch.quadOrient & QuadOrder::MirroredTexture ? drawing.family.mirroredCells : 0;
    return scratch.subUvTable + (piece.cell + mirrored) / sizeof(TextureLayout);
}

void emitPiece(const QuadDrawing& drawing, const Piece& piece) {
    const LevelScratch& scratch = Scratch().level;
    PolygonTexture texture = {{scratch.texWord0, scratch.texWord1}};
    TexturedCorner corner[4];
    for (int i = 0; i < 4; ++i) corner[i] = {piece.quad.corner[i], piece.quad.corner[i]->attribute};
    if (const TextureLayout* cell = cellOf(drawing, piece)) {
        texture = {{Texture_FirstWord(*cell), Texture_SecondWord(*cell)}};
        const u8 uv[4][2] = {{cell->u0, cell->v0}, {cell->u1, cell->v1}, {cell->u2, cell->v2}, {cell->u3, cell->v3}};
        for (int i = 0; i < 4; ++i) corner[i].uv = u16(uv[i][1] << 8 | uv[i][0]);
    }
    // The order 1, 3, 2 runs the same way round as 0, 1, 2, so one Flipped flag fits either
    // triangle in a NearRecord.
    const TexturedCorner second[3] = {corner[1], corner[3], corner[2]};
    switch (piece.triangles) {
    case Triangles::Both: return emitPolygon(drawing, corner, 4, texture);
    case Triangles::First: return emitPolygon(drawing, corner, 3, texture);
    case Triangles::Second: return emitPolygon(drawing, second, 3, texture);
    }
}

void makeMiddles(const SplitFamily& family, const LevelQuad& quad, ProjVertex* points, u32 needed) {
    const auto& p = quad.corner;
    // The centre may depend on points 4 and 8, so both are then made even if no piece uses them.
    // In quarters, near corner 0 alone uses the points 4, 5 and 6; with `centreOfEdges`, point 8
    // is made as well.
    const bool edges = family.centreOfEdges && needed & 1u << 6;
    if (edges || needed & 1u << 4) Edge_Split(points[4], *p[0], *p[1]);
    if (edges || needed & 1u << 8) Edge_Split(points[8], *p[2], *p[3]);
    if (needed & 1u << 5) Edge_Split(points[5], *p[0], *p[2]);
    if (needed & 1u << 7) Edge_Split(points[7], *p[1], *p[3]);
    if (edges)
        Edge_Split(points[6], points[4], points[8]);
    else if (needed & 1u << 6)
        Edge_Split(points[6], *p[1], *p[2]);
}

void drawPiece(const QuadDrawing& drawing, const Piece& piece);

void drawShape(const QuadDrawing& drawing, const SplitShape& shape, ProjVertex* const (&points)[9], int level, u32 cell) {
    for (int i = 0; i < shape.count; ++i) {
        const SplitPiece& part = shape.piece[i];
        Piece piece = {{{points[part.point[0]], points[part.point[1]], points[part.point[2]], points[part.point[3]]}}, 0, level, NoCell};
        piece.triangles = Quad_VisibleTriangles(drawing, piece.quad, part.triangles);
        if (!piece.triangles) continue;
        // The second division doubles the offset from the first. In the Fine family quarter 1
        // gives 12, and quarter 2 of that piece gives 2 * 12 + 48 = 72. After a shape of unequal
        // parts the offset stays NoCell, also for the pieces of its pieces.
        if (shape.cells && cell != NoCell) piece.cell = 2 * cell + drawing.family.cell[part.quarter];
        drawPiece(drawing, piece);
    }
}

void drawPiece(const QuadDrawing& drawing, const Piece& piece) {
    LevelScratch& scratch = Scratch().level;
    // The limit is lodDistance[4] for the whole quad and lodDistance[5] for its pieces. At level 2
    // the result is 0, which ends the recursion.
    const u32 near = piece.level < Levels ? Quad_NearCorners(piece.quad, scratch.lodDistance[4 + piece.level]) : 0;
    if (!near) return emitPiece(drawing, piece);

    const int level = piece.level + 1;
    const SplitShape& shape = (piece.level < drawing.family.quarteredLevels ? InQuarters : InHalves)[near];
    // Each level has its own block for the middles, because the other pieces of level 1 still need
    // theirs while one of them is divided into block 2.
    ProjVertex* const middles = scratch.block[level].vertex;
    makeMiddles(drawing.family, piece.quad, middles, shape.points());
    const auto& p = piece.quad.corner;
    drawShape(drawing, shape, {p[0], p[1], p[2], p[3], &middles[4], &middles[5], &middles[6], &middles[7], &middles[8]}, level, piece.cell);
}

}  // namespace

u32 Quad_NearCorners(const LevelQuad& quad, i32 depth) {
    u32 near = 0;
    for (int i = 0; i < 4; ++i) near |= u32(quad.corner[i]->depth < depth) << i;
    return near;
}

u32 Quad_VisibleTriangles(const QuadDrawing& drawing, const LevelQuad& quad, u32 wanted) {
    if (drawing.nearPlane) {
        const auto& p = quad.corner;
        if (Quad_AllVertexFlagsSet(quad.corners())) return 0;
        if (p[0]->isNear | p[1]->isNear | p[2]->isNear | p[3]->isNear) return drawing.translucent ? wanted : Triangles::Both;
    }
    if (!drawing.translucent) return Quad_Facing(quad, wanted);
    return Quad_IsOffScreen(quad) ? 0 : Face_CombineVertexFlags(quad.corners(), wanted).triangles;
}

void NearSplit_Draw(const QuadDrawing& drawing, const LevelQuad& quad, u32 triangles) {
    if (triangles) drawPiece(drawing, {quad, triangles, 0, 0});
}

void NearSplit_DrawShape(const QuadDrawing& drawing, const SplitShape& shape, VertexBlock& points) {
    // Level 1 makes the shape count as a first division: its pieces are divided at most once more.
    // Their middles go to block 2 of the scratchpad, so `points` must not be that block.
    auto& v = points.vertex;
    drawShape(drawing, shape, {&v[0], &v[1], &v[2], &v[3], &v[4], &v[5], &v[6], &v[7], &v[8]}, 1, NoCell);
}
