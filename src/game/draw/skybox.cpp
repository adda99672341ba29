// Draws the sky's triangles, cut to the view, since packets can't hold points far outside.
#include "core/dev_switches.h"
#include "core/log.h"
#include "game/draw/leaf_maths.h"
#include "game/draw/sky.h"
#include "game/engine/formats/level_format.h"
#include "game/engine/picture/prims.h"
#include "psx/gte/pgeo.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {
constexpr int MostCorners = 3 + 5;                                   // each of the five cutting planes may add a corner
// Eight corners make a fan of six triangles, so this is 43 words.
constexpr std::ptrdiff_t TriangleWords = (MostCorners - 2) * 7 + 1;  // most words for a cut triangle: packets of 7, and one free word
constexpr i16 FacingNumber = 1280;                                   // added to the camera's yaw, so that yaw 0 is in the middle of sector 2 of the sky's 8

struct Cut {  // the visible part of a triangle, relative to the view
    ClipVertex corner[MostCorners];
    int count = 0;
    void add(const ClipVertex& v) { corner[count++] = v; }
};

ClipVertex toView(const Matrix& m, const SkyVertex& vertex) {
    const SVec3& p = vertex.position;
    // The matrix holds 4096 for 1. Only its rotation is applied, without any camera position, so
    // the sky stays equally far away wherever the camera goes.
    const auto row = [&](int i) { return float(m.m[i][0] * p.x + m.m[i][1] * p.y + m.m[i][2] * p.z) / 4096; };
    const u32 rgb = vertex.colour;
    return {row(0), row(1), row(2), 0, float(rgb & 255), float(rgb >> 8 & 255), float(rgb >> 16 & 255), 0, 0};
}

// Keeps the side where `distance` is zero or more. Each edge that crosses the plane adds a corner
// on it, and the order around the shape is kept.
template <class Distance> void cutAt(Cut& cut, Distance&& distance) {
    // The old corners move to a copy, because the new ones are written into the emptied `cut`
    // while the old are still being read.
    const Cut before = std::exchange(cut, {});
    for (int i = 0; i < before.count; ++i) {
        ClipVertex a = before.corner[i], b = before.corner[(i + 1) % before.count];
        a.distance = distance(a);
        b.distance = distance(b);
        if (a.distance >= 0) cut.add(a);
        if ((a.distance < 0) == (b.distance < 0)) continue;
        ClipVertex edge = a;
        // The corner inside always comes first. An edge shared by two triangles is therefore cut
        // from the same end whichever way it is walked, and no crack opens between them.
        if (a.distance < 0)
            Clip_LerpToPlane(edge, b, a);
        else
            Clip_LerpToPlane(edge, a, b);
        cut.add(edge);
    }
}

void cutToView(Cut& cut, const CameraView& view) {
    // Half the view's size at depth 1. A view 512 wide with projection distance 256 gives 1, so x
    // may reach from -z to z.
    const float width = view.width / 2.0f / float(view.projectionDistance), height = view.height / 2.0f / float(view.projectionDistance);
    // This plane keeps depths of 1 and more, so `project` never divides by zero or mirrors a point
    // from behind the camera.
    cutAt(cut, [](const ClipVertex& v) { return v.z - 1; });
    for (float side : {-1.0f, 1.0f}) {
        cutAt(cut, [=](const ClipVertex& v) { return v.z * width - v.x * side; });
        cutAt(cut, [=](const ClipVertex& v) { return v.z * height - v.y * side; });
    }
}

struct SkyCorner {
    float x, y, depth;
    u32 xy, rgb;
};
SkyCorner project(const ClipVertex& v, const CameraView& view) {
    // With projection distance 256 and a view 512 wide, x 10 at depth 20 lands at 128 + 256 = 384.
    const float scale = float(view.projectionDistance) / v.z, x = v.x * scale + view.width / 2.0f, y = v.y * scale + view.height / 2.0f;
    // Interpolation can leave a colour slightly outside its range; unclamped, it would spill into
    // the neighbouring byte or be a negative float, which has no defined conversion to u32.
    const auto part = [](float colour, int shift) { return u32(std::clamp(colour, 0.0f, 255.0f)) << shift; };
    return {x, y, v.z, u32(u16(std::lround(x))) | u32(u16(std::lround(y))) << 16, part(v.r, 0) | part(v.g, 8) | part(v.b, 16)};
}

void addTriangle(PrimArena& arena, u32* entry, const SkyCorner& a, const SkyCorner& b, const SkyCorner& c) {
    constexpr int FirstPosition = 2, PositionStep = 2;
    // Taken before the packet is added, because that moves the cursor.
    const u32* word = arena.cursor + FirstPosition;
    Prim_AddPolyG3(arena, entry, a.rgb, a.xy, b.rgb, b.xy, c.rgb, c.xy);
    if (!Pgeo_On()) return;
    for (const SkyCorner* corner : {&a, &b, &c}) {
        PrecisionCache_StoreXY(word, corner->x, corner->y, corner->depth, *word);
        word += PositionStep;
    }
}

bool drawSector(const Skybox& sky, const SkySector& sector, const CameraView& view, PrimArena& arena) {
    for (u32 i = 0; i < sector.triangleCount; ++i) {
        // Room is checked for the worst cut before the triangle is begun, so a triangle is never
        // drawn in part. False ends the whole sky, not just this sector.
        if (arena.end - arena.cursor < TriangleWords) return false;
        const SkyTriangle& triangle = sector.triangles[i];
        Cut cut;
        for (u16 vertex : triangle.vertex) cut.add(toView(view.matrix, sky.vertices[vertex]));
        cutToView(cut, view);
        // A triangle outside the view has no corners left, so the loop doesn't run.
        for (int c = 2; c < cut.count; ++c)
            addTriangle(arena, view.ot + triangle.depth, project(cut.corner[0], view), project(cut.corner[c - 1], view), project(cut.corner[c], view));
    }
    return true;
}

void reportClamp() {
    // Static, so a sky that is too big writes one line in the log and not one per frame.
    static bool reported;
    if (!reported) ApLog_WriteLine("[CustomTracks] sky clamped: the skybox did not fit the frame's primitive arena, so the far side of the sky is not drawn\n");
    reported = true;
}
}  // namespace

void Sky_DrawBox(const Skybox& sky, const CameraView& view, PrimArena& arena) {
    // Offsets from the sector ahead, the nearest to the view's middle first, so that a full arena
    // costs the sky behind the camera. Facing sector 2, the order is 2, 3, 1, 0, 4, 5, 6, 7.
    constexpr int Order[] = {0, 1, -1, -2, 2, 3, 4, 5}, SeenByTheConsole = 4;
    // A sector spans 512 units of yaw: yaw 0 gives 1280 >> 9 = 2, and the mask wraps yaw 4000 from
    // 10 to 2 as well.
    const int facing = (view.angles.y + FacingNumber) >> 9 & 7;
    for (int i = 0; i < (Dev_RetailCull() ? SeenByTheConsole : 8); ++i)
        if (!drawSector(sky, sky.sectors[(facing + Order[i]) & 7], view, arena)) return reportClamp();
}
