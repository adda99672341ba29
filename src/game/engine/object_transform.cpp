#include "game/engine/object_transform.h"
#include "game/engine/driver.h"
#include "game/engine/geom_lib.h"
#include "game/engine/transform.h"
#include "game/engine/view/view_setup.h"
#include <cstdio>
#include <cstring>

namespace {
constexpr int MatrixStackSize = 20;
GteTransform matrixStack[MatrixStackSize];
int matrixDepth;

void transform(const SVec3& point) {
    GeomLib_LoadVertex(0, point);
    Gte_Execute(GteCommand::TransformV0);
}
}  // namespace

void Gte_LoadMatrix(const Matrix& matrix) { Gte_SetMatrix(gte.rt, matrix); }
void Gte_LoadTranslation(const Matrix& matrix) { std::memcpy(gte.tr, &matrix.t, sizeof gte.tr); }
void Gte_LoadLightMatrix(const u32 packed[5]) { std::memcpy(&gte.llm, packed, sizeof gte.llm); }
void Gte_LoadLightColourMatrix(const u32 packed[5]) { std::memcpy(&gte.lcm, packed, sizeof gte.lcm); }

void Gte_RotateVector(const Matrix& matrix, LVec3& v) { v = GeomLib_ApplyMatrix(matrix, {i16(v.x), i16(v.y), i16(v.z)}); }

void Gte_ToMatrixSpace(const Matrix& matrix, const Driver& driver, LVec3& offset) {
    const LVec3& at = driver.position;
    offset = {at.x / 256 - matrix.t.x, at.y / 256 - matrix.t.y, at.z / 256 - matrix.t.z};
    Gte_RotateVector(matrix, offset);
}

void Gte_TransformPoint(const SVec3& point, LVec3& out, u32& flag) {
    transform(point);
    out = {gte.mac[1], gte.mac[2], gte.mac[3]};
    flag = gte.flag;
}
void Gte_TransformPointShort(const SVec3& point, SVec3& out, u32& flag) {
    transform(point);
    out = {gte.ir[1], gte.ir[2], gte.ir[3]};
    flag = gte.flag;
}
i32 Gte_ProjectPoint(const SVec3& point, u32& screen, i32& fade, u32& flag) {
    GeomLib_LoadVertex(0, point);
    Gte_Execute(GteCommand::RTPS);
    screen = gte.sxy[2].word;
    fade = gte.ir[0];
    flag = gte.flag;
    return gte.sz[3] / 4;
}

void Gte_PushMatrix() {
    if (matrixDepth >= MatrixStackSize) {
        std::puts("Error: Can't push matrix,stack(max 20) is full!");
        return;
    }
    matrixStack[matrixDepth++] = gte.transform[0];
}
void Gte_PopMatrix() {
    if (matrixDepth < 1) {
        std::puts("Error: Can't pop matrix,stack is empty!");
        return;
    }
    gte.transform[0] = matrixStack[--matrixDepth];
}

void Instance_PlaceRelative(Instance& instance, const Instance& source, const SVec3& offset) {
    Matrix& own = instance.matrix;
    own = source.matrix;
    Gte_LoadMatrix(own);
    Gte_LoadTranslation(own);
    u32 flag;
    Gte_TransformPoint(offset, own.t, flag);
}

Instance* Instance_FindInLocalBox(const Instance& reference, Thread* first, const LocalBox& box) {
    Matrix inverse;
    Matrix_InvertRigid(inverse, reference.matrix);
    for (Thread* thread = first; thread; thread = thread->sibling) {
        Instance* const instance = thread->instance;
        if (!instance) continue;
        const LVec3 &at = instance->matrix.t, &from = reference.matrix.t;
        const i32 height = at.y - from.y;
        if (height < box.minY || height >= box.maxY) continue;
        const LVec3 local = GeomLib_ApplyMatrixToLong(inverse, {at.x - from.x, height, at.z - from.z});
        if (local.x > box.minX && local.x < box.maxX && local.z > box.minZ && local.z < box.maxZ) return instance;
    }
    return nullptr;
}
Instance* Instance_FindInLocalBoxArgs(const LocalBoxQuery& query) { return Instance_FindInLocalBox(*query.reference, query.first, query.box); }
