/*
 * Finds where a moving point or sphere meets the triangles of a level block and keeps the contact
 * in the query. testBlock skips unsuitable blocks, copies the block's vertices into the query, has
 * a plane worked out for each triangle and then runs the point or sphere test on them. Both tests
 * find a spot on the plane and use sharesOf to tell where it lies relative to the triangle's
 * corners. The planes live in the query's vertices, so CollisionTriangle_SetupPlane must have run
 * on a triangle before it is tested. Triggers only add flags to `result` and never become a hit.
 */
#include "game/world/collision/collision_block.h"
#include "core/ids/geometry.h"
#include "game/engine/game_globals.h"
#include <cstdlib>
#include <cstring>

namespace {
using namespace ids;

constexpr i32 One = 4096, Whole = 12;     // fractions and normals count in 4096ths; a shift to the right by `Whole` gives whole numbers
constexpr i64 LeastArea = 64;             // least size of `Shares::area`; smaller triangles don't stop a moving point
constexpr u32 BothFacesDrawn = 1u << 31;  // bit of LevelBlock::drawWord; such blocks also stop spheres from behind

struct BlockTriangle {
    u8 vertex[3], scale;  // scale: index in LevelBlock::normalScale
};
constexpr BlockTriangle CoarseTriangles[] = {{{0, 1, 2}, 8}, {{1, 3, 2}, 9}};
// The first four make up the coarse triangle 0, 1, 2, the last four the triangle 1, 3, 2. Within a
// set, no two triangles may share their first vertex, because each keeps its normal, plane and
// axis there.
constexpr BlockTriangle FineTriangles[] = {{{0, 4, 5}, 0}, {{4, 6, 5}, 1}, {{6, 4, 1}, 2}, {{5, 6, 2}, 3},
                                           {{8, 6, 7}, 4}, {{7, 3, 8}, 5}, {{1, 7, 6}, 6}, {{2, 6, 8}, 7}};
// Four fine triangles make up a coarse one, so a coarse cross product is about four times as
// large. CoarseShift divides it by 4 before it is multiplied by normalScale.
constexpr int CoarseVertices = 4, FineVertices = 9, CoarseShift = 2, FineShift = 0;

struct TriangleSet {
    const BlockTriangle* first;
    int count;
};
TriangleSet trianglesOf(const LevelBlock& block, bool fine) {  // a block whose last two corners are equal is a single triangle
    const bool single = block.vertex[2] == block.vertex[3];
    return fine ? TriangleSet{FineTriangles, single ? 4 : 8} : TriangleSet{CoarseTriangles, single ? 1 : 2};
}

i64 dot(const LVec3& a, const SVec3& b) { return i64(a.x) * b.x + i64(a.y) * b.y + i64(a.z) * b.z; }
LVec3 between(const SVec3& from, const SVec3& to) { return {to.x - from.x, to.y - from.y, to.z - from.z}; }
LVec3 wide(const SVec3& v) { return {v.x, v.y, v.z}; }
// With a normal as `way`, `fraction` is a distance in world units, since a normal is 4096 long.
// The shift rounds down: half of -3 gives -2.
SVec3 along(const SVec3& start, const LVec3& way, i64 fraction) {
    const auto part = [fraction](i32 w) { return i32(w * fraction >> Whole); };
    return {i16(start.x + part(way.x)), i16(start.y + part(way.y)), i16(start.z + part(way.z))};
}
bool boxesMeet(const CollQuery& q, const LevelBlock& b) {
    return q.boxMax.x >= b.boxMin.x && b.boxMax.x >= q.boxMin.x && q.boxMax.y >= b.boxMin.y && b.boxMax.y >= q.boxMin.y && q.boxMax.z >= b.boxMin.z &&
           b.boxMax.z >= q.boxMin.z;
}
// For a Trigger block: its PadByte. For a block of a door or gate: the bit of objectEventFlags that lets karts pass.
u32 touchFlags(const LevelBlock& block) {
    u32 word;
    std::memcpy(&word, &block.terrain, sizeof word);
    return word;
}

bool loadVertices(CollQuery& query, const LevelBlock& block, int count) {
    const LevelMesh* mesh = query.mesh;
    if (!mesh || !PsxSpace_IsAddress(mesh->vertices.raw)) return false;
    LevelVertex* const vertices = mesh->vertices;
    for (int i = 0; i < count; ++i) {
        LevelVertex* const source = vertices + block.vertex[i];
        // One bad index rejects the whole block. In fine mode all nine must be valid, even if the
        // block is a single triangle.
        if (block.vertex[i] >= mesh->vertexCount || !PsxSpace_Contains(source, sizeof *source)) return false;
        query.vertices[i].position = source->position;
        query.vertices[i].source.raw = mesh->vertices.raw + block.vertex[i] * u32(sizeof(LevelVertex));
    }
    return true;
}
bool prepare(CollQuery& query, const LevelBlock& block, bool fine) {
    if (!loadVertices(query, block, fine ? FineVertices : CoarseVertices)) return false;
    query.productShift = fine ? FineShift : CoarseShift;
    query.normalShift = block.normalShift & 31;
    const auto [first, count] = trianglesOf(block, fine);
    for (int i = count - 1; i >= 0; --i) {
        const BlockTriangle& t = first[i];
        query.normalScale = block.normalScale[t.scale];
        CollisionTriangle_SetupPlane(query, query.vertices[t.vertex[0]], query.vertices[t.vertex[1]], query.vertices[t.vertex[2]]);
    }
    return true;
}

using TriangleTest = void(CollQuery&, const PreparedVertex&, const PreparedVertex&, const PreparedVertex&);
template <TriangleTest test> void testBlock(LevelBlock& block, CollQuery& query) {
    // The block needs at least one quadFlags bit from `stepLimit`, and a single bit from
    // `excludeMask` rules it out. Boxes that only touch still count as meeting.
    if (!(query.stepLimit & block.quadFlags) || (query.excludeMask & block.quadFlags) || !boxesMeet(query, block)) return;
    // Reuse relies on the query still holding this block's fine vertices and planes. It must be
    // decided before `query.block` is overwritten below, or each block would look like the last
    // one.
    const bool fine = query.searchFlags & CollSearch::Fine, prepared = fine && (query.searchFlags & CollSearch::Again) && query.block.get() == &block;
    query.block = &block;
    if (!prepared && !prepare(query, block, fine)) return;
    const auto [first, count] = trianglesOf(block, fine);
    for (int i = 0; i < count; ++i) {
        const u8* v = first[i].vertex;
        test(query, query.vertices[v[0]], query.vertices[v[1]], query.vertices[v[2]]);
    }
}

// A point on a triangle's plane, seen from the first corner. second, third: way towards the second and the third corner, in 4096ths of these edges. area: grows
// with the triangle, with either sign; 0: the triangle has no area.
struct Shares {
    i64 area, second, third;
};
// Solves point = v0 + second * (v1 - v0) + third * (v2 - v0) in two dimensions. With flat corners
// (0,0), (8,0), (0,8) and the point (2,4), area is 64, second 16 * 4096 / 64 = 1024 and third 32 *
// 4096 / 64 = 2048. The sign of area cancels out, so the order of the corners doesn't matter.
Shares sharesOf(const PreparedVertex& v0, const PreparedVertex& v1, const PreparedVertex& v2, const SVec3& point) {
    struct Flat {
        i64 a, b;
        i64 cross(const Flat& o) const { return a * o.b - b * o.a; }
    };
    const auto flat = [&v0](const SVec3& p) {
        const LVec3 d = between(v0.position, p);
        return v0.axis == 1 ? Flat{d.x, d.y} : v0.axis == 2 ? Flat{d.y, d.z} : Flat{d.z, d.x};
    };
    const Flat e = flat(v1.position), f = flat(v2.position), d = flat(point);
    const i64 area = e.cross(f);
    if (!area) return {};
    return {area, d.cross(f) * One / area, e.cross(d) * One / area};
}
void recordHit(CollQuery& query, const PreparedVertex& v0, const PreparedVertex& v1, const PreparedVertex& v2, const SVec3& point, i32 fraction) {
    query.hitFraction = fraction;
    query.hitPoint = point;
    query.hitNormal = v0.normal;
    query.hitPlane = v0.plane;
    query.hitQuad = query.block;
    query.hitVertices[0] = v0.source, query.hitVertices[1] = v1.source, query.hitVertices[2] = v2.source;
    ++query.quadHits;
}
}  // namespace

void CollisionBlock_TestSegment(LevelBlock& block, CollQuery& query) { testBlock<CollisionTriangle_TestSegment>(block, query); }
void CollisionBlock_TestSphere(LevelBlock& block, CollQuery& query) { testBlock<CollisionTriangle_TestSphere>(block, query); }

// The normal is (v2 - v0) x (v1 - v0), so the order of the corners decides which side is the
// front: with v1 towards +x and v2 towards +z, it points to +y for a positive normalScale.
void CollisionTriangle_SetupPlane(CollQuery& query, PreparedVertex& v0, const PreparedVertex& v1, const PreparedVertex& v2) {
    const LVec3 d = between(v0.position, v2.position), e = between(v0.position, v1.position);
    const auto scaled = [&query](i32 a, i32 b, i32 c, i32 f) {
        const i32 cross = i32(i64(a) * b - i64(c) * f);
        return i16(((cross >> query.productShift) * query.normalScale) >> query.normalShift);
    };
    SVec3& n = v0.normal = {scaled(d.y, e.z, d.z, e.y), scaled(d.z, e.x, d.x, e.z), scaled(d.x, e.y, d.y, e.x)};
    // Both tests double the value again, which drops the lowest bit: 40001 is stored as 20000 and
    // read as 40000.
    v0.plane = i16(u32(dot(wide(v0.position), n) >> Whole) >> 1);  // halved, so that the value fits 16 bits
    const i32 x = std::abs(n.x), y = std::abs(n.y), z = std::abs(n.z);
    // Names the normal's largest part: 1 is z, 2 is x, 3 is y. sharesOf leaves out that
    // coordinate, because the triangle keeps its largest area when seen along it.
    v0.axis = x < y ? (y < z ? 1 : 3) : (x < z ? 1 : 2);
}

void CollisionTriangle_TestSegment(CollQuery& query, const PreparedVertex& v0, const PreparedVertex& v1, const PreparedVertex& v2) {
    ++query.triangleTests;
    const SVec3 n = v0.normal;
    if (!n.x && !n.y && !n.z) return;
    const LVec3 way = between(query.origin, query.target);
    const i64 start = dot(wide(query.origin), n), change = dot(way, n);
    if (change >= 0) return;  // the movement comes from behind the triangle or runs along it
    // `change` is below 0 and the shift rounds down, so the divisor is at most -1, never 0. With
    // an upward normal, a plane at height 0 and a movement from 100 to -300, t is -409600 / -400 =
    // 1024, a quarter of the way.
    const i64 t = (i64(v0.plane) * 2 * One - start) / (change >> Whole);
    if (t < 0 || t > One) return;
    const SVec3 point = along(query.origin, way, t);
    const Shares in = sharesOf(v0, v1, v2, point);
    if (std::abs(in.area) < LeastArea || in.second < 0 || in.third < 0 || in.second + in.third > One) return;
    const LevelBlock& block = *query.block;
    if (block.quadFlags & QuadFlag::Trigger) {
        query.result |= touchFlags(block);
        return;
    }
    // t is a share of the way to the current target, which an earlier hit may already have
    // shortened.
    recordHit(query, v0, v1, v2, point, i32(t));
    query.hitRegion = TriangleRegion::Inside;
    query.target = point;  // from now on, only a hit before this point counts
}

void CollisionTriangle_TestSphere(CollQuery& query, const PreparedVertex& v0, const PreparedVertex& v1, const PreparedVertex& v2) {
    ++query.triangleTests;
    const LevelBlock& block = *query.block;
    SVec3 n = v0.normal;
    if (!n.x && !n.y && !n.z) return;
    // the block belongs to an open door or gate
    if ((block.quadFlags & QuadFlag::Ignorable) && (touchFlags(block) & Game().race.objectEventFlags)) return;

    const bool trigger = block.quadFlags & QuadFlag::Trigger, bothFaces = trigger || (block.drawWord & BothFacesDrawn);
    const i64 plane = i64(v0.plane) * 2;
    // Distances of the sphere's centre from the plane, at the start and the end of the movement;
    // below 0 is behind the triangle.
    i64 before = (dot(wide(query.origin), n) >> Whole) - plane, after = (dot(wide(query.target), n) >> Whole) - plane;
    if (before < 0) {
        if (!bothFaces) return;
        n = {i16(-n.x), i16(-n.y), i16(-n.z)};
        before = -before, after = -after;
    }
    const i64 radius = query.radius, approach = before - after;
    if (after >= radius || (!bothFaces && approach < 0)) return;

    // A test at the end of the movement alone would let a fast sphere slip through.
    const LVec3 way = between(query.origin, query.target);
    // If the centre crosses the plane, the crossing point is used. Here before >= 0 > after, so
    // `approach` is at least 1 and the division can't fail.
    const SVec3 centre = after < 0 ? along(query.origin, way, before * One / approach) : query.target;
    const SVec3 onPlane = after < 0 ? centre : along(query.target, wide(n), -after);
    SVec3 closest;
    const TriangleRegion::Type region = CollisionTriangle_ClosestRegion(closest, v0, v1, v2, onPlane);
    if (region == TriangleRegion::None) return;
    const LVec3 off = between(closest, centre);
    if (i64(off.x) * off.x + i64(off.y) * off.y + i64(off.z) * off.z > query.radiusSq) return;
    if (trigger) {
        query.result |= touchFlags(block);
        return;
    }
    // The moment when the centre is `radius` away from the plane. With before 30, after 10 and
    // radius 20, it is 4096 - 10 * 4096 / 20 = 2048, half way. It is below 0 if the sphere was
    // already nearer than that at the start.
    const i64 fraction = approach ? One - (radius - after) * One / approach : 0;
    if (fraction >= query.hitFraction) return;
    if (block.quadFlags & QuadFlag::NotSolid) {
        if (block.quadFlags & QuadFlag::Touch) query.result |= TerrainFlag::Wall;
        return;
    }
    recordHit(query, v0, v1, v2, closest, i32(fraction));
    // Must follow recordHit, which stores the unturned normal; after a contact from behind, `n` is
    // turned towards the sphere.
    query.hitNormal = n;
    query.hitRegion = u8(region);
    // The sphere's centre at the contact, never before the start. `target` stays as it is, so the
    // fractions of all triangles measure the same movement and can be compared.
    query.targetCopy = fraction > 0 ? along(query.origin, way, fraction) : query.origin;
}

// Picks the region by the shares alone. With second -100 and third 5000, the sum 4900 is past
// 4096, so the result is Corner2; with third 2000 it is Edge02. `closest` isn't written for None.
TriangleRegion::Type CollisionTriangle_ClosestRegion(SVec3& closest, const PreparedVertex& v0, const PreparedVertex& v1, const PreparedVertex& v2,
                                                     const SVec3& point) {
    using namespace TriangleRegion;
    const auto [area, second, third] = sharesOf(v0, v1, v2, point);
    if (!area) return None;
    const auto corner = [&closest](const PreparedVertex& v, Type region) { return closest = v.position, region; };
    const auto edge = [&closest, &point](const PreparedVertex& a, const PreparedVertex& b, Type region) {
        return closest = CollisionEdge_ClosestPoint(a.position, b.position, point), region;
    };
    const bool beyond = second + third >= One;
    if (second < 0 && third < 0) return corner(v0, Corner0);
    if (second < 0) return beyond ? corner(v2, Corner2) : edge(v0, v2, Edge02);
    if (third < 0) return beyond ? corner(v1, Corner1) : edge(v0, v1, Edge01);
    if (second + third > One) return edge(v1, v2, Edge12);
    closest = point;
    return Inside;
}

SVec3 CollisionEdge_ClosestPoint(const SVec3& a, const SVec3& b, const SVec3& point) {
    const LVec3 edge = between(a, b), off = between(a, point);
    const i64 lengthSq = i64(edge.x) * edge.x + i64(edge.y) * edge.y + i64(edge.z) * edge.z;
    if (!lengthSq) return a;
    // Projects the point onto the edge; the clamp below keeps the result between a and b. For an
    // edge from (0,0,0) to (100,0,0) and the point (25,40,0), t is 2500 * 4096 / 10000 = 1024,
    // which gives (25,0,0).
    const i64 t = (i64(edge.x) * off.x + i64(edge.y) * off.y + i64(edge.z) * off.z) * One / lengthSq;
    return along(a, edge, t < 0 ? 0 : t > One ? One : t);
}
