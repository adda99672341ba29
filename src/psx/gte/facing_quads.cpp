/*
 * Projects the corners of camera-facing quads, with double precision beside the whole-number path.
 * `Pgeo_PrepareQuadAxes` must run first for the same quads: it leaves two axes for each quad in
 * `preciseAxes`, which `Gte_ProjectQuadCorners` then uses if all were calculated.
 */
#include "psx/gte/facing_quads.h"
#include "psx/gte/pgeo.h"
#include "psx/gte/precise_camera.h"

namespace {

struct {
    bool ready;
    Vec3d a[4], b[4];
} preciseAxes;

constexpr int Signs[4][2] = {{-1, -1}, {1, -1}, {-1, 1}, {1, 1}};

void cornerOf(const i32 centre[3], const i16 a[3], const i16 b[3], const int (&signs)[2], i32 out[3]) {
    for (int i = 0; i < 3; i++) out[i] = centre[i] + signs[0] * a[i] + signs[1] * b[i];
}

}  // namespace

void Pgeo_PrepareQuadAxes(const FacingQuads& quads, int view, const i16 viewPosition[3], const void* object, bool withHeight) {
    // Any early return below leaves this false, and the corners are then projected from whole
    // numbers alone.
    preciseAxes.ready = false;
    Vec3d camera;
    if (!Pgeo_Vertices() || !PreciseCamera_Position(view, object, withHeight, camera)) return;
    // The difference between the 16-bit view position and the precise camera, times 4 to match the
    // centres.
    const Vec3d missing = (Vec3d_From(viewPosition) - camera) * 4;
    for (int i = 0; i < 4; i++) {
        Vec3d sight = Vec3d_From(quads.centre[i]) + missing;
        if (!Vec3d_Normalize(sight)) return;
        Vec3d right = Vec3d_Cross(Vec3d_From(quads.up[i]), sight);
        if (!Vec3d_Normalize(right)) return;
        preciseAxes.a[i] = right * (quads.size / 64.0);
        // `sight` and `right` are perpendicular unit vectors, so their product has length 1 too.
        preciseAxes.b[i] = Vec3d_Cross(sight, right) * (quads.size / 64.0);
    }
    preciseAxes.ready = true;
}

void Gte_ProjectQuadCorners(const FacingQuads& quads, int quad, const i16 a[3], const i16 b[3], const u8 order[4], u32 screen[4]) {
    const bool precise = Pgeo_Vertices() && preciseAxes.ready;
    for (int k = 0; k < 4; k++) {
        i32 corner[3];
        cornerOf(quads.centre[quad], a, b, Signs[k], corner);
        const Vec3d p = Vec3d_From(quads.centre[quad]) + preciseAxes.a[quad] * Signs[k][0] + preciseAxes.b[quad] * Signs[k][1];
        const double point[3] = {p.x, p.y, p.z};
        Gte_RotateTranslateProject32(corner[0], corner[1], corner[2], precise ? point : nullptr);
        PreciseXY_HandOver(2, screen[order[k]]);
    }
}
