/*
 * Carries points between coordinate systems with the GTE, whose registers act as shared state: a
 * matrix is loaded first, and later calls use whatever is loaded then. On top of this, one
 * function attaches an instance to another, and one searches a chain of threads for an instance
 * near another.
 */
#include "game/engine/object_transform.h"
#include "core/ids/object.h"
#include "game/engine/driver.h"
#include "game/engine/geom_lib.h"
#include "game/engine/transform.h"
#include "game/engine/view/view_setup.h"
#include <cstdio>
#include <cstring>

namespace {
void transform(const SVec3& point) {
    GeomLib_LoadVertex(0, point);
    Gte_Execute(GteCommand::TransformV0);
}
}  // namespace

void Gte_LoadMatrix(const Matrix& matrix) { Gte_SetMatrix(gte.rt, matrix); }
void Gte_LoadTranslation(const Matrix& matrix) { std::memcpy(gte.tr, &matrix.t, sizeof gte.tr); }

void Gte_RotateVector(const Matrix& matrix, LVec3& v) { v = GeomLib_ApplyMatrix(matrix, {i16(v.x), i16(v.y), i16(v.z)}); }

void Gte_TransformPoint(const SVec3& point, LVec3& out, u32& flag) {
    transform(point);
    out = {gte.mac[1], gte.mac[2], gte.mac[3]};
    flag = gte.flag;
}
i32 Gte_ProjectPoint(const SVec3& point, u32& screen, i32& fade, u32& flag) {
    GeomLib_LoadVertex(0, point);
    Gte_Execute(GteCommand::RTPS);
    // RTPS pushes its results into queues, so the newest point is in the last entries, sxy[2] and
    // sz[3].
    screen = gte.sxy[2].word;
    fade = gte.ir[0];
    flag = gte.flag;
    return gte.sz[3] / 4;
}

void Instance_PlaceRelative(Instance& instance, const Instance& source, const SVec3& offset) {
    Matrix& own = instance.matrix;
    // Copies the rotation for good; the translation is needed only until the transformed offset
    // replaces it. The matrix of `source` stays loaded in the GTE afterwards.
    own = source.matrix;
    Gte_LoadMatrix(own);
    Gte_LoadTranslation(own);
    u32 flag;
    Gte_TransformPoint(offset, own.t, flag);
}

Instance* Instance_FindInLocalBox(const Instance& reference, Thread* first, const LocalBox& box) {
    Matrix inverse;
    // Turns differences in world coordinates into the axes of `reference`; one inverse serves the
    // whole chain.
    Matrix_InvertRigid(inverse, reference.matrix);
    // Follows siblings only, not children. `reference` itself isn't left out if its thread is in
    // the chain.
    for (Thread* thread = first; thread; thread = thread->sibling) {
        Instance* const instance = thread->instance;
        if (!instance || (thread->flags & ids::ThreadFlag::NoContact)) continue;
        const LVec3 &at = instance->matrix.t, &from = reference.matrix.t;
        const i32 height = at.y - from.y;
        // The height needs no rotation, so it sorts out most work before the matrix is applied.
        // minY is inside and maxY outside, whereas both borders of x and z are outside.
        if (height < box.minY || height >= box.maxY) continue;
        const LVec3 local = GeomLib_ApplyMatrixToLong(inverse, {at.x - from.x, height, at.z - from.z});
        if (local.x > box.minX && local.x < box.maxX && local.z > box.minZ && local.z < box.maxZ) return instance;
    }
    return nullptr;
}
