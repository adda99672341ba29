/*
 * Projects the nine points of a level block with the geometry unit and stores screen position,
 * depth and near flags in a VertexBlock. Points 0 to 3 are the corners, 4 to 8 the middles of the
 * four edges and of the diagonal 1-2. Projection comes first: fading, geomorphing and splitting
 * work on the stored positions, depths and colours, and the last two then project their point
 * again. The near depth, the fade centre and the flattening depth come from the shared scratchpad.
 */
#include "game/draw/level/block_points.h"

#include "game/draw/precise_vertex.h"
#include "game/engine/geom_lib.h"
#include "psx/gte/pgeo.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

namespace {
constexpr u8 Triples[3][3] = {{0, 1, 2}, {3, 4, 5}, {6, 7, 8}};

// A tooNear point is nearer than one NearestPart-th of the near depth. With a near depth of 320
// and NearestPart 16, depth 300 is only near, but depth 19 is both, since 16 x 19 = 304.
void storeDepth(ProjVertex& vertex, u32 depth) {
    const u32 nearDepth = u32(Scratch().level.nearFlagDepth);
    vertex.depth = u16(depth);
    vertex.isNear = depth < nearDepth;
    vertex.tooNear = NearestPart * depth < nearDepth;
}

void projectOne(ProjVertex& vertex) {
    GeomLib_LoadVertex(0, vertex.position);
    if (Pgeo_Vertices()) PreciseVertex_LoadOne(vertex.position);
    Gte_Execute(GteCommand::RTPS);
    // RTPS pushes its single result onto the end of the queues, so it is in screen register 2 and
    // depth register 3.
    PreciseXY_HandOver(2, vertex.screen);
    storeDepth(vertex, gte.sz[3]);
}

SVec3 middleOf(const SVec3& a, const SVec3& b) { return {i16((a.x + b.x) >> 1), i16((a.y + b.y) >> 1), i16((a.z + b.z) >> 1)}; }

u32 colourTowardsFar(u32 colour, i32 amount) {
    gte.ir[0] = i16(amount);
    gte.rgbc.word = colour;
    Gte_Execute(GteCommand::DPCS);
    return gte.rgb[2].word;
}

u32 colourOf(const ProjVertex& vertex) {
    u32 word;
    std::memcpy(&word, vertex.colour, sizeof word);
    return word;
}
void setColour(ProjVertex& vertex, u32 word) { std::memcpy(vertex.colour, &word, sizeof word); }
}  // namespace

bool LevelBlock_ProjectTriple(const LevelVertex* vertices, const LevelBlock& block, VertexBlock& out, const u8 (&points)[3], PointData data) {
    for (int i = 0; i < 3; ++i) {
        const LevelVertex& source = vertices[block.vertex[points[i]]];
        Vertex_CopyAndInvalidate(out.vertex[points[i]], source, data == PointData::Second, true);
        GeomLib_LoadVertex(i, source.position);
    }
    Gte_Execute(GteCommand::RTPT);
    // One flag covers all three points, and the next projection overwrites it. The points are
    // filled in even if the result is false.
    const bool fits = !(gte.flag & GteFlag::Divide);
    for (int i = 0; i < 3; ++i) {
        ProjVertex& vertex = out.vertex[points[i]];
        PreciseXY_HandOver(i, vertex.screen);
        storeDepth(vertex, gte.sz[i + 1]);
    }
    return fits;
}

// Stops at the first triple that fails, so after false the later points of `out` keep their old
// values.
bool LevelBlock_ProjectChecked(const LevelVertex* vertices, const LevelBlock& block, VertexBlock& out, PointData data) {
    Scratch().level.blockFlags = block.drawWord;
    for (const u8(&points)[3] : Triples)
        if (!LevelBlock_ProjectTriple(vertices, block, out, points, data)) return false;
    return true;
}

void LevelBlock_Project(const LevelVertex* vertices, const LevelBlock& block, VertexBlock& out, PointData data) {
    Scratch().level.blockFlags = block.drawWord;
    for (const u8(&points)[3] : Triples) LevelBlock_ProjectTriple(vertices, block, out, points, data);
}

void LevelBlock_FadeByDistance(VertexBlock& out) {
    constexpr i32 Gone = 4096, FadeRange = 1024;
    const LevelScratch& scratch = Scratch().level;
    const i16 centreX = i16(scratch.fadeCentreX), centreZ = i16(scratch.fadeCentreZ);
    for (ProjVertex& vertex : out.vertex) {
        const i32 dx = std::abs(vertex.position.x - centreX), dz = std::abs(vertex.position.z - centreZ);
        // max + min / 4 approximates the distance without a square root. Example: dx 3200 and dz
        // 1280 give 3520, so `beyond` is -576 and the blend is 4 x -576 + 4096 = 1792, or 44% of
        // the way to black.
        const i32 beyond = std::max(dx, dz) + std::min(dx, dz) / 4 - Gone;
        if (beyond >= 0)
            setColour(vertex, 0);
        else if (beyond >= -FadeRange)
            setColour(vertex, colourTowardsFar(colourOf(vertex), 4 * beyond + 4096));
    }
}

void Block_ProjectCorners(const LevelVertex* vertices, const LevelBlock& block, VertexBlock& out) {
    Scratch().level.blockFlags = block.drawWord;
    LevelBlock_ProjectTriple(vertices, block, out, {0, 1, 2}, PointData::First);
    Vertex_CopyAndInvalidate(out.vertex[3], vertices[block.vertex[3]], false, true);
    projectOne(out.vertex[3]);
}

// Relies on Block_ProjectCorners for blockFlags. RTPT takes three points, so point 8 also fills
// the spare place.
void Block_ProjectMiddles(const LevelVertex* vertices, const LevelBlock& block, VertexBlock& out) {
    LevelBlock_ProjectTriple(vertices, block, out, {4, 5, 6}, PointData::First);
    LevelBlock_ProjectTriple(vertices, block, out, {7, 8, 8}, PointData::First);
}

static void moveTowards(ProjVertex& vertex, const SVec3& target, const ProjVertex& a, const ProjVertex& b, i32 amount) {
    const auto between = [amount](i16 from, i16 to) { return i16(from + ((to - from) * amount >> 12)); };
    const SVec3 from = vertex.position, moved = {between(from.x, target.x), between(from.y, target.y), between(from.z, target.z)};
    if (Pgeo_Vertices()) {
        float own[3], first[3], second[3], out[3];
        PrecisionCache_LookupVertex(&vertex, &from.x, own);
        PrecisionCache_LookupVertex(&a, &a.position.x, first);
        PrecisionCache_LookupVertex(&b, &b.position.x, second);
        for (int i = 0; i < 3; ++i) out[i] = own[i] + ((first[i] + second[i]) / 2 - own[i]) * float(amount) / 4096;
        PrecisionCache_StoreVertex(&vertex, &moved.x, out);
    }
    vertex.position = moved;
}

void Vertex_Geomorph(VertexBlock& points, const LevelVertex* vertices, const LevelBlock& block, int point, int edgeA, int edgeB) {
    constexpr i32 Whole = 4096;
    ProjVertex& vertex = points.vertex[point];
    // Grows from 0 at the flattening depth to 4096 at 1024 units beyond it; 300 units beyond give
    // 1200, or 29%. If the flattening depth is 0x10000, each 16-bit depth gives a negative amount
    // and the point stays as it is.
    const i32 amount = std::min(Whole, 4 * (vertex.depth - Scratch().level.lodDistance[6]));
    if (amount < 0) return;
    const GteColour second = {vertices[block.vertex[point]].secondColour};
    // The far colour registers have four fraction bits. They keep this colour afterwards, so a
    // later fade to black needs them set again.
    for (int i = 0; i < 3; ++i) gte.fc[i] = second.part[i] << 4;
    setColour(vertex, amount == Whole ? second.word : colourTowardsFar(colourOf(vertex), amount));

    const ProjVertex &a = points.vertex[edgeA], &b = points.vertex[edgeB];
    moveTowards(vertex, middleOf(a.position, b.position), a, b, amount);
    projectOne(vertex);
}

void LevelBlock_GeomorphMiddles(VertexBlock& points, const LevelVertex* vertices, const LevelBlock& block) {
    static constexpr u8 Edges[5][2] = {{0, 1}, {0, 2}, {1, 2}, {1, 3}, {2, 3}};
    for (int i = 0; i < 5; ++i) Vertex_Geomorph(points, vertices, block, 4 + i, Edges[i][0], Edges[i][1]);
}

void Edge_Split(ProjVertex& middle, const ProjVertex& a, const ProjVertex& b) {
    if (Pgeo_Vertices()) PreciseVertex_LoadPair(middle.position, a.position, b.position);
    middle.position = middleOf(a.position, b.position);
    for (int i = 0; i < 4; ++i) middle.colour[i] = u8((a.colour[i] + b.colour[i]) >> 1);
    // Averages u and v separately, so that a carry from u can't reach v: 0x10FF and 0x2001 give
    // 0x1880.
    const u32 u = (u8(a.attribute) + u8(b.attribute)) >> 1, v = ((a.attribute >> 8) + (b.attribute >> 8)) >> 1;
    middle.attribute = u16(v << 8 | u);
    projectOne(middle);
}
