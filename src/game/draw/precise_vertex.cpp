/*
 * Keeps float positions in the precision cache in step with integer vertices while these are
 * copied, halved, enlarged, doubled or cut, and hands them to the geometry unit's input slots. An
 * entry is looked up by an address together with integer coordinates, so a function that changes
 * the integers looks up with the old ones and stores with the new ones. For a cut at the near
 * plane, both ends go through `PreciseVertex_Double` first, then `PreciseVertex_LoadTriangle`
 * makes the new point, and `PreciseVertex_LoadOffset` takes the doubling back.
 */
#include "game/draw/precise_vertex.h"
#include "psx/gte/pgeo.h"
#include <cstring>

namespace {

constexpr u8 TooNear = 0x80;

bool findPrecise(const void* address, const SVec3& vertex, float out[3]) { return PrecisionCache_LookupVertex(address, &vertex.x, out); }

void storePrecise(const void* address, const SVec3& vertex, const Vec3d& precise) {
    const float values[3] = {float(precise.x), float(precise.y), float(precise.z)};
    PrecisionCache_StoreVertex(address, &vertex.x, values);
}

void setInput(int slot, const SVec3& vertex, const float precise[3], double factor) {
    PreciseVectorSlots[slot] = {vertex.x, vertex.y, vertex.z, 1, Vec3d_From(precise) * factor};
}

// Unpacks what `PreciseVertex_Double` packed; the casts to i16 bring back the signs.
SVec3 doubledPosition(const ProjVertex& vertex) { return {i16(vertex.screen), i16(vertex.screen >> 16), i16(vertex.depth)}; }

// True for points where the near plane cuts edges. Their coordinates are doubled.
bool isCutPoint(const ProjVertex& vertex) {
    // Cut points are known by their address alone: they must lie in vertices 4 to 6 of the first
    // scratch block.
    const ProjVertex* first = &Scratch().level.block[0].vertex[4];
    return &vertex >= first && &vertex < first + 3;
}

}  // namespace

void Vertex_CopyAndInvalidate(ProjVertex& out, const LevelVertex& vertex, bool secondAttribute, bool withColour) {
    out.position = vertex.position;
    out.attribute = secondAttribute ? u16(vertex.secondColour) : vertex.attribute;
    if (withColour) std::memcpy(out.colour, &vertex.colour, sizeof out.colour);
    // `out` now holds another vertex, so an exact position stored earlier under its address must
    // not be found again.
    if (!secondAttribute && Pgeo_Vertices()) PrecisionCache_InvalidateVertex(&out);
}

void PreciseVertex_Copy(PacketVertex& out, const ProjVertex& source) {
    out = {source.position, source.attribute, {source.colour[0], source.colour[1], source.colour[2], u8(source.colour[3] | source.tooNear)}};
    PreciseVertex_Alias(out.position, source.position);
}

// If the source has no exact position, the entry of the copy is invalidated, so that no older one
// stays behind.
void PreciseVertex_Alias(const SVec3& copy, const SVec3& source) {
    if (!Pgeo_Vertices() || &copy == &source) return;
    float precise[3];
    if (findPrecise(&source, source, precise))
        PrecisionCache_StoreVertex(&copy, &source.x, precise);
    else
        PrecisionCache_InvalidateVertex(&copy);
}

void PreciseVertex_LoadPair(const SVec3& middle, const SVec3& a, const SVec3& b) {
    float preciseA[3], preciseB[3];
    findPrecise(&a, a, preciseA);
    findPrecise(&b, b, preciseB);
    // The shift rounds down, so 3 and 4 give 3, and -3 and 0 give -2. `middle` must hold the same
    // integers, since later lookups pass them.
    const SVec3 integers{i16((a.x + b.x) >> 1), i16((a.y + b.y) >> 1), i16((a.z + b.z) >> 1)};
    storePrecise(&middle, integers, (Vec3d_From(preciseA) + Vec3d_From(preciseB)) * 0.5);
}

void PreciseVertex_Enlarge(ProjVertex& vertex, int times) {
    if (!times) return;
    SVec3& p = vertex.position;
    float precise[3];
    // The lookup must come before the integers change, because the entry belongs to the old ones.
    const bool known = Pgeo_Vertices() && findPrecise(&vertex, p, precise);
    p = {i16(p.x << times), i16(p.y << times), i16(p.z << times)};
    if (known) storePrecise(&vertex, p, Vec3d_From(precise) * (1 << times));
}

void PreciseVertex_Double(ProjVertex& vertex, i32 nearDepth) {
    const SVec3& p = vertex.position;
    vertex.screen = u16(p.x * 2) | u32(u16(p.y * 2)) << 16;
    vertex.depth = u16(p.z * 2);
    // For a vertex in front of the plane the difference wraps: depth 90 and plane 100 give 0xFFF6,
    // so `tooNear` becomes 0xFF. Its top bit is what `PreciseVertex_LoadOffset` tests.
    const u16 behind = u16(p.z - nearDepth);
    vertex.isNear = u8(behind);
    vertex.tooNear = u8(behind >> 8);
    if (!Pgeo_Vertices()) return;

    const SVec3 doubled = doubledPosition(vertex);
    // A coordinate of 20000 doubles to 40000, which wraps to -25536 in 16 bits; the exact position
    // would no longer match it. The doubled entry has its own address, `screen`, so the plain one
    // under the vertex stays usable.
    const bool fits = doubled.x == p.x * 2 && doubled.y == p.y * 2 && doubled.z == p.z * 2;
    float precise[3];
    if (fits && findPrecise(&vertex, p, precise))
        storePrecise(&vertex.screen, doubled, Vec3d_From(precise) * 2);
    else
        PrecisionCache_InvalidateVertex(&vertex.screen);
}

static void cutPrecisely(const ProjVertex& out, const ProjVertex& a, const ProjVertex& b, i32 nearDepth) {
    float from[3], to[3];
    findPrecise(&a.screen, doubledPosition(a), from);
    findPrecise(&b.screen, doubledPosition(b), to);
    // With equal depths the edge has no single crossing, and the division below would be by zero.
    if (from[2] == to[2]) return PrecisionCache_InvalidateVertex(&out);
    const double t = (double(nearDepth) - from[2]) / (double(to[2]) - from[2]);
    Vec3d cut = Vec3d_From(from) + (Vec3d_From(to) - Vec3d_From(from)) * t;
    // The new point lies on the plane, so its depth is the integer one, free of rounding from the
    // interpolation.
    cut.z = out.position.z;
    storePrecise(&out, out.position, cut);
}

void PreciseVertex_LoadTriangle(ProjVertex& out, const ProjVertex& a, const ProjVertex& b) {
    const i32 nearDepth = Scratch().level.nearFlagDepth;
    const SVec3 from = doubledPosition(a), to = doubledPosition(b);
    // `t` is a fraction with 16 binary places. Depths 60 and 140 with the plane at 100 give 32768,
    // one half, so x from 10 to 30 becomes 20. Equal depths give 0, which takes the position of
    // `a`.
    const i64 t = from.z == to.z ? 0 : (i64(nearDepth - from.z) << 16) / (to.z - from.z);
    auto between = [t](i32 start, i32 end) { return start + i32((end - start) * t >> 16); };

    out.position = {i16(between(from.x, to.x)), i16(between(from.y, to.y)), i16(nearDepth)};
    // The two bytes are interpolated apart, so that nothing carries from the low one into the high
    // one.
    out.attribute = u16(u8(between(u8(a.attribute), u8(b.attribute))) | u8(between(a.attribute >> 8, b.attribute >> 8)) << 8);
    for (int i = 0; i < 3; i++) out.colour[i] = u8(between(a.colour[i], b.colour[i]));
    if (Pgeo_Vertices()) cutPrecisely(out, a, b, nearDepth);
}

void PreciseVertex_LoadOne(const SVec3& vertex) {
    float precise[3];
    if (findPrecise(&vertex, vertex, precise)) setInput(0, vertex, precise, 1);
}

void PreciseVertex_LoadOffset(int slot, const ProjVertex& vertex, const SVec3& integers, int enlarged) {
    const double size = 1. / (1 << enlarged);  // takes back the factor of `PreciseVertex_Enlarge`
    const bool doubled = vertex.tooNear & TooNear, cut = isCutPoint(vertex);
    float precise[3];
    const bool found = findPrecise(doubled ? static_cast<const void*>(&vertex.screen) : &vertex, integers, precise);
    // Cut points were made from doubled ends, so they are halved as well. A doubled vertex that
    // was also enlarged once gets the factor 1/4.
    if (doubled || cut)
        setInput(slot, integers, precise, size / 2);
    else if (found)
        setInput(slot, integers, precise, size);
}
