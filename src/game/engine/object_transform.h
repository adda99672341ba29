// Points and objects in the frames of other objects, worked out on the geometry unit.
#pragma once
#include "game/engine/thread.h"

struct Driver;

void Gte_LoadMatrix(const Matrix& matrix);       // the rotation
void Gte_LoadTranslation(const Matrix& matrix);  // the rest of it

void Gte_RotateVector(const Matrix& matrix, LVec3& vector);  // takes 16 bits of each part; the rotation stays loaded
// By the loaded rotation and translation. flag: what went wrong, as GteFlag.
void Gte_TransformPoint(const SVec3& point, LVec3& out, u32& flag);
i32 Gte_ProjectPoint(const SVec3& point, u32& screen, i32& fade, u32& flag);  // a quarter of the depth

void Instance_PlaceRelative(Instance& instance, const Instance& source, const SVec3& offset);  // turned as the source, at a place in its frame

// The first instance of a chain of threads inside a box around the reference. x and z turn with it, y is the height over it.
struct LocalBox {
    i16 minX, minY, minZ, maxX, maxY, maxZ;
};
Instance* Instance_FindInLocalBox(const Instance& reference, Thread* first, const LocalBox& box);
