// Cuts polygons at the near plane. A polygon n times as large and n times as far away looks the same, but can be projected.
#include "game/draw/level/near_list.h"

#include "game/draw/level/polygon.h"
#include "game/draw/level/quad.h"
#include "game/engine/geom_lib.h"
#include "game/engine/view/view_setup.h"
#include "psx/gpu/range_marks.h"
#include "psx/gte/pgeo.h"

#include <algorithm>
#include <bit>
#include <cstdlib>
#include <cstring>
#include <utility>

namespace {
constexpr u32 RecordBytes = 3432;  // packet memory that must be free before a record is drawn, in bytes
// Cuts start behind the four corners for triangles as well, where point 3 is unused.
constexpr int FirstCut = 4;
constexpr int MostEnlarged = 3;
// Up to three doublings and the extra one in draw() enlarge a polygon 16 times. That is just
// enough to bring a point that isn't tooNear, thus at least 1/16 of the near depth away, up to the
// plane.
static_assert(2 << MostEnlarged == NearestPart);

struct Polygon {
    u8 count;
    u8 point[4];
};
struct Step {  // edges to cut, as pairs of points, then the polygons to draw; the cuts become points 4, 5 and 6
    u8 cutCount;
    u8 cut[3][2];
    u8 polygonCount;
    Polygon polygon[2];
};
// A second step is needed where two separate pieces remain. It writes its cuts to points 4 and 5
// again, so the first piece must be drawn before.
struct CutShape {
    u8 stepCount;
    Step step[2];
};
constexpr Polygon triangle(u8 a, u8 b, u8 c) { return {3, {a, b, c, 0}}; }
constexpr Polygon quad(u8 a, u8 b, u8 c, u8 d) { return {4, {a, b, c, d}}; }

// Bit n of the index: corner n is nearer than the plane.
constexpr CutShape TriangleShapes[8] = {
    {1, {{0, {}, 1, {triangle(0, 1, 2)}}}},
    {1, {{2, {{1, 0}, {2, 0}}, 1, {quad(1, 2, 4, 5)}}}},
    {1, {{2, {{2, 1}, {0, 1}}, 1, {quad(2, 0, 4, 5)}}}},
    {1, {{2, {{2, 1}, {2, 0}}, 1, {triangle(2, 5, 4)}}}},
    {1, {{2, {{0, 2}, {1, 2}}, 1, {quad(0, 1, 4, 5)}}}},
    {1, {{2, {{1, 0}, {1, 2}}, 1, {triangle(1, 5, 4)}}}},
    {1, {{2, {{0, 2}, {0, 1}}, 1, {triangle(0, 5, 4)}}}},
    {},
};
// Triangles 0 1 2 and 1 3 2 make up the quad, so the diagonal 1-2 is cut too if only one of its
// ends is near. Each cut names the corner that stays first and the near one second. Example: index
// 2, with only corner 1 near, cuts 3-1, 2-1 and 0-1 into points 4, 5 and 6; quad 3 2 4 5 is the
// rest of one triangle, quad 2 0 5 6 that of the other.
constexpr CutShape QuadShapes[16] = {
    {1, {{0, {}, 1, {quad(0, 1, 2, 3)}}}},
    {1, {{2, {{1, 0}, {2, 0}}, 2, {triangle(3, 2, 1), quad(1, 2, 4, 5)}}}},
    {1, {{3, {{3, 1}, {2, 1}, {0, 1}}, 2, {quad(3, 2, 4, 5), quad(2, 0, 5, 6)}}}},
    {1, {{3, {{3, 1}, {2, 1}, {2, 0}}, 2, {quad(3, 2, 4, 5), triangle(2, 6, 5)}}}},
    {1, {{3, {{0, 2}, {1, 2}, {3, 2}}, 2, {quad(0, 1, 4, 5), quad(1, 3, 5, 6)}}}},
    {1, {{3, {{1, 0}, {1, 2}, {3, 2}}, 2, {triangle(1, 5, 4), quad(1, 3, 5, 6)}}}},
    {2, {{2, {{0, 2}, {0, 1}}, 1, {triangle(0, 5, 4)}}, {2, {{3, 2}, {3, 1}}, 1, {triangle(3, 5, 4)}}}},
    {1, {{2, {{3, 1}, {3, 2}}, 1, {triangle(3, 5, 4)}}}},
    {1, {{2, {{2, 3}, {1, 3}}, 2, {triangle(0, 1, 2), quad(2, 1, 4, 5)}}}},
    {2, {{2, {{1, 0}, {2, 0}}, 1, {quad(1, 2, 4, 5)}}, {2, {{1, 3}, {2, 3}}, 1, {quad(1, 2, 4, 5)}}}},
    {1, {{3, {{2, 3}, {2, 1}, {0, 1}}, 2, {triangle(2, 5, 4), quad(2, 0, 5, 6)}}}},
    {1, {{3, {{2, 3}, {2, 1}, {2, 0}}, 1, {quad(4, 2, 5, 6)}}}},
    {1, {{3, {{0, 2}, {1, 2}, {1, 3}}, 2, {quad(0, 1, 4, 5), triangle(1, 6, 5)}}}},
    {1, {{3, {{1, 0}, {1, 2}, {1, 3}}, 1, {quad(4, 1, 5, 6)}}}},
    {1, {{2, {{0, 2}, {0, 1}}, 1, {triangle(0, 5, 4)}}}},
    {},
};

// Moves a point into camera space. loadCamera has put the view's rotation into the light matrix
// and its translation into the background colour, so the main matrix stays free for projecting.
void Vertex_TransformByLightMatrix(ProjVertex& out, const PacketVertex& source) {
    out.position = source.position;
    out.attribute = source.attribute;
    std::memcpy(out.colour, source.colour, sizeof out.colour);
    out.colour[3] = 0;
    PreciseVertex_Alias(out.position, source.position);
    GeomLib_LoadVertex(0, out.position);
    if (Pgeo_Vertices()) PreciseVertex_LoadOne(out.position);
    Gte_Execute(GteCommand::mvmva(1, 0, 1));
    out.position = {gte.ir[1], gte.ir[2], gte.ir[3]};
    if (!Pgeo_Vertices()) return;
    Vec3d exact;
    // These points are reused for record after record. Without an exact result, the entry of an
    // earlier polygon has to go, or it could pass for this point.
    if (!Pgeo_TransformedVector(exact)) return PrecisionCache_InvalidateVertex(&out);
    const float precise[3] = {float(exact.x), float(exact.y), float(exact.z)};
    PrecisionCache_StoreVertex(&out, &out.position.x, precise);
}

void loadPoint(int slot, const ProjVertex& vertex, int enlarged) {
    constexpr u8 BeforePlane = 0x80;
    // While bit 0x80 of tooNear is set, `screen` and `depth` don't hold a projected point but x, y
    // and z of the enlarged one.
    const SVec3 doubled = {i16(vertex.screen), i16(vertex.screen >> 16), i16(vertex.depth)};
    const SVec3& point = vertex.tooNear & BeforePlane ? doubled : vertex.position;
    GeomLib_LoadVertex(slot, point);
    if (Pgeo_Vertices()) PreciseVertex_LoadOffset(slot, vertex, point, enlarged);
}

// The main matrix becomes the identity (4096 is 1.0) without translation, so RTPT and RTPS only
// project points that are in camera space already.
void loadCamera(const CameraView& view) {
    static constexpr Matrix Identity = {{{4096, 0, 0}, {0, 4096, 0}, {0, 0, 4096}}, 0, {}};
    Gte_SetLightMatrix(view.matrix);
    gte.bk[0] = view.matrix.t.x;
    gte.bk[1] = view.matrix.t.y;
    gte.bk[2] = view.matrix.t.z;
    Gte_SetMatrix(gte.rt, Identity);
    for (i32& part : gte.tr) part = 0;
}

// Draws one record. The points in space are in scratch block 0 and the projected ones in block 1,
// so only one polygon can be in work at a time.
class NearPolygon {
public:
    NearPolygon(PrimArena& arena, const NearRecord& record) : m_arena(arena), m_record(record) {}

    void draw() {
        LevelScratch& scratch = Scratch().level;
        const int corners = m_record.flags & NearRecord::Quad ? 4 : 3;
        u32 near = 0;
        for (int i = 0; i < corners; ++i) Vertex_TransformByLightMatrix(m_points[i], m_record.vertex[i]);
        // All corners must share one factor, or the polygon would change its shape. That is why
        // every corner is transformed before the first one is enlarged.
        m_enlarged = mostDoublings(corners);
        for (int i = 0; i < corners; ++i) {
            PreciseVertex_Enlarge(m_points[i], m_enlarged);
            PreciseVertex_Double(m_points[i], scratch.nearFlagDepth);
            // The cast makes depths behind the camera negative, so they count as near. Near
            // corners 0 and 2 give 1 + 4 = 5. The test uses enlarged depths, so a polygon that now
            // lies wholly beyond the plane isn't cut.
            near |= u32(i16(m_points[i].depth) < scratch.nearFlagDepth) << i;
        }
        const CutShape& shape = (corners == 4 ? QuadShapes : TriangleShapes)[near];
        for (int i = 0; i < shape.stepCount; ++i) run(shape.step[i]);
    }

private:
    int mostDoublings(int corners) const {  // how often the polygon's size is doubled: less often for a large polygon, since its coordinates have 16 bits
        u32 most = 0;
        for (int i = 0; i < corners; ++i) {
            const SVec3& p = m_points[i].position;
            // The xor turns a negative number into a positive one of the same bit length (-5
            // becomes 4), and the or keeps the highest bit of all coordinates.
            for (const i32 part : {p.x, p.y, p.z}) most |= u32(part ^ part >> 31);
        }
        // Leaves one bit for the extra doubling in draw(). Example: 3000 has 12 bits, thus 20
        // leading zeros and 2 doublings; 3000 x 4 x 2 = 24000 still fits into 16 bits. Below 2048
        // the limit of 3 applies.
        return std::clamp(std::countl_zero(most) - 18, 0, MostEnlarged);
    }

    void run(const Step& step) {
        for (int i = 0; i < step.cutCount; ++i) {
            ProjVertex& cut = m_points[FirstCut + i];
            PreciseVertex_LoadTriangle(cut, m_points[step.cut[i][0]], m_points[step.cut[i][1]]);
            cut.colour[3] = 0;
            // Without this, loadPoint could read old values from `screen` instead of the new
            // position of the cut.
            cut.isNear = cut.tooNear = 0;
        }
        for (int i = 0; i < step.polygonCount; ++i) step.polygon[i].count == 4 ? drawQuad(step.polygon[i].point) : drawTriangle(step.polygon[i].point);
    }

    // `index` is the place in block 1 that isOffScreen reads, `register_` the place in the screen
    // queue. They differ for a quad's fourth corner, which RTPS leaves in register 2.
    ProjVertex& project(int index, u8 point, int register_) {
        ProjVertex& out = Scratch().level.block[1].vertex[index];
        std::memcpy(out.colour, m_points[point].colour, sizeof out.colour);
        PreciseXY_HandOver(register_, out.screen);
        return out;
    }

    bool projectTriangle(const u8* points) {  // true: the camera sees a visible side of the triangle
        for (int i = 0; i < 3; ++i) loadPoint(i, m_points[points[i]], m_enlarged);
        Gte_Execute(GteCommand::RTPT);
        for (int i = 0; i < 3; ++i) m_corner[i] = {&project(i, points[i], i), m_points[points[i]].attribute};
        // NCLIP works on the three newest screen points, so it has to run before a fourth corner
        // is projected. The sign of its result is the side that faces the camera; zero means no
        // area, which is refused even if both faces are visible.
        Gte_Execute(GteCommand::NCLIP);
        if (m_record.flags & NearRecord::BothFaces) return gte.mac[0] != 0;
        return m_record.flags & NearRecord::Flipped ? gte.mac[0] < 0 : gte.mac[0] > 0;
    }

    bool isOffScreen(int corners) const {
        ProjVertex* const points = Scratch().level.block[1].vertex;
        // A triangle passes its last corner twice.
        return Quad_IsOffScreen({{&points[0], &points[1], &points[2], &points[corners - 1]}});
    }

    void drawTriangle(const u8* points) {
        if (!projectTriangle(points) || isOffScreen(3)) return;
        Prim_EmitTexturedTriangle(m_arena, m_record.entry, {m_corner[0], m_corner[1], m_corner[2]}, texture(), Blending::ByTexture);
    }

    void drawQuad(const u8* points) {
        if (!projectTriangle(points)) {
            // If the first half is hidden or has no area, the second may still be visible. The
            // order 1 3 2 gives it the same winding as 0 1 2, so the same test applies. If the
            // first half is visible, the whole quad is drawn without testing the second.
            const u8 second[3] = {points[1], points[3], points[2]};
            return drawTriangle(second);
        }
        loadPoint(0, m_points[points[3]], m_enlarged);
        Gte_Execute(GteCommand::RTPS);
        m_corner[3] = {&project(3, points[3], 2), m_points[points[3]].attribute};
        if (!isOffScreen(4)) Prim_EmitTexturedQuad(m_arena, m_record.entry, m_corner, texture(), Blending::ByTexture);
    }

    // Palette and page belong in the upper halves of two texture words; the lower halves are left
    // for texture coordinates.
    PolygonTexture texture() const { return {{u32(m_record.palette) << 16, u32(m_record.page) << 16}}; }

    PrimArena& m_arena;
    const NearRecord& m_record;
    ProjVertex* const m_points = Scratch().level.block[0].vertex;  // 0 to 3: corners; 4 to 6: where the near plane cuts edges
    TexturedCorner m_corner[4];
    int m_enlarged = 0;
};
}  // namespace

bool NearList_Draw(const LevelPass& pass) {
    LevelScratch& scratch = Scratch().level;
    const u8* at = scratch.nearRecordBase.as<u8>();
    const u8* const end = scratch.nearRecordCursor.as<u8>();
    // Rewinding marks the records as used. `end` was read before, so the loop still reaches them
    // all.
    scratch.nearRecordCursor = scratch.nearRecordBase;
    if (!at || at >= end) return true;

    Camera_LoadViewState(pass.view);
    loadCamera(pass.view);
    // The points are transformed already, so the matrix in use doesn't show whether a trap mirrors the view. NclipWinding has to say so itself.
    const i32 winding = std::exchange(NclipWinding, std::abs(NclipWinding));
    const u32* const first = pass.arena.cursor;
    bool hadSpace = true;
    // When memory runs out, the remaining records are dropped, but the loop ends normally so that
    // NclipWinding is restored below.
    while (at < end && (hadSpace = LevelPass_HasSpace(pass, RecordBytes))) {
        const NearRecord& record = *reinterpret_cast<const NearRecord*>(at);
        NearPolygon(pass.arena, record).draw();
        // Records differ in length, and their flags tell how far the next one is.
        at += NearRecord::size(record.flags);
    }
    NclipWinding = winding;
    RangeMark_AddNoSizeCull(first, pass.arena.cursor.get());
    return hadSpace;
}
