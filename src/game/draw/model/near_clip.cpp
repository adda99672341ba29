/*
 * Cuts a strip triangle at a plane in front of the camera and draws what remains.
 * Model_ClipStripTriangle measures each corner's distance from the plane, cuts the triangle into a
 * polygon of three or four corners, and projects and emits that polygon as a fan. The instance's
 * rotation and translation must still be loaded in the geometry unit, because both the distances
 * and the new corners depend on them.
 */
#include "game/draw/model/near_clip.h"

#include "game/draw/leaf_maths.h"
#include "game/draw/model/model_triangle.h"
#include "game/draw/model/model_vertex.h"
#include "game/engine/formats/level_format.h"
#include "game/engine/geom_lib.h"

#include <cmath>
#include <cstring>

i32 Model_NearDistance(const ModelDrawContext& context) {
    const InstanceDef* const definition = context.instance->definition;
    if (!definition || std::memcmp(definition->tag, "CMov", 4) != 0) return 0;
    // The unit's perspective division overflows at depths up to half the projection distance, so
    // the plane lies 4 units beyond. For 256 it is at 132, which is slot 4, and the model is cut
    // if slotNear is 2 or less.
    const i32 distance = (context.camera->projectionDistance >> 1) + 4;
    return context.view->slotNear + 1 < distance >> 5 ? distance : 0;
}

namespace {
struct Cut {
    ClipVertex corner[4];
    int count = 0;
    void add(const ClipVertex& v) { corner[count++] = v; }
};

i32 depthOf(const SVec3& p) {
    const auto& ahead = gte.rt.m[2];
    // The third matrix row gives the depth without a projection. Its entries have 12 fraction
    // bits, and the sum is made in 64 bits so that it can't overflow.
    return i32((i64(ahead[0]) * p.x + i64(ahead[1]) * p.y + i64(ahead[2]) * p.z) >> 12) + gte.tr[2];
}

ClipVertex clipVertex(const StripVertex& corner, i32 distance, const u32* texture) {
    const SVec3& p = corner.position;
    const auto channel = [](u32 word, int shift) { return float(word >> shift & 255); };
    ClipVertex v = {float(p.x), float(p.y), float(p.z), float(distance), channel(corner.colour, 0), channel(corner.colour, 8), channel(corner.colour, 16),
                    0,          0};
    if (texture) v.u = channel(*texture, 0), v.v = channel(*texture, 8);
    return v;
}

Cut cutInFront(const ClipVertex (&corner)[3]) {
    Cut cut;
    for (int i = 0; i < 3; ++i) {
        const ClipVertex &a = corner[i], &b = corner[(i + 1) % 3];
        if (a.distance >= 0) cut.add(a);
        if ((a.distance < 0) == (b.distance < 0)) continue;
        ClipVertex edge;
        // The corner in front is passed first whichever way the edge runs, so a neighbouring
        // triangle gets the same cut position on a shared edge.
        if (a.distance < 0)
            Clip_LerpToPlane(edge, b, a);
        else
            Clip_LerpToPlane(edge, a, b);
        cut.add(edge);
    }
    // Distances 10, -5 and 20 give corner 0, the cuts on edges 0-1 and 1-2, then corner 2. The
    // order around the triangle is kept, which the back face test relies on.
    return cut;
}

i32 rounded(float value) { return i32(std::lround(value)); }

bool emitPiece(const ModelDrawContext& context, ModelTriangle triangle, const ClipVertex* const (&corner)[3]) {
    for (int i = 0; i < 3; ++i) GeomLib_LoadVertex(i, {i16(rounded(corner[i]->x)), i16(rounded(corner[i]->y)), i16(rounded(corner[i]->z))});
    Gte_Execute(GteCommand::RTPT);
    // A hidden piece counts as success; false is kept for a full arena. The test also sets the
    // slot of this piece.
    if (!Model_TriangleVisible(context, triangle.command, Facing::AsModelled, triangle.slot)) return true;
    for (int i = 0; i < 3; ++i) {
        const ClipVertex& v = *corner[i];
        const auto byte = [](float value, int shift) { return u32(rounded(value) & 255) << shift; };
        triangle.colour[i] = byte(v.r, 0) | byte(v.g, 8) | byte(v.b, 16);
        // Only the two coordinate bytes change; the upper half of each texture word stays as it
        // was fetched.
        if (triangle.textured) triangle.texture[i] = (triangle.texture[i] & 0xFFFF0000) | byte(v.u, 0) | byte(v.v, 8);
    }
    return Model_EmitTriangle(context, triangle);
}
}  // namespace

NearClip Model_ClipStripTriangle(const ModelDrawContext& context, u32 command) {
    i32 distance[3];
    int behind = 0;
    for (int i = 0; i < 3; ++i) {
        distance[i] = depthOf(context.corner[i]->position) - context.nearDistance;
        behind += distance[i] < 0;
    }
    // Nothing has been drawn here: InFront leaves the whole triangle to the caller, whereas Done
    // means that it needs no more work.
    if (!behind) return NearClip::InFront;
    if (behind == 3) return NearClip::Done;
    ModelTriangle triangle{};
    triangle.command = command;
    const TextureFound texture = Model_FetchTextureLayout(context, command, triangle.texture);
    if (texture == TextureFound::Skip) return NearClip::Done;
    triangle.textured = texture == TextureFound::Yes;

    ClipVertex corner[3];
    for (int i = 0; i < 3; ++i) corner[i] = clipVertex(*context.corner[i], distance[i], triangle.textured ? &triangle.texture[i] : nullptr);
    const Cut cut = cutInFront(corner);
    for (int i = 2; i < cut.count; ++i)
        if (!emitPiece(context, triangle, {&cut.corner[0], &cut.corner[i - 1], &cut.corner[i]})) return NearClip::ArenaFull;
    return NearClip::Done;
}
