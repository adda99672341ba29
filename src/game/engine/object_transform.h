// Points and objects in the coordinates of other objects or of the screen.
#pragma once
#include "game/engine/thread.h"

struct Driver;

void Gte_LoadMatrix(const Matrix& matrix);  // loads only the rotation
void Gte_LoadTranslation(const Matrix& matrix);

void Gte_RotateVector(const Matrix& matrix, LVec3& vector);  // uses 16 bits of each coordinate; the rotation stays loaded
// The next two functions use the loaded rotation and translation. flag: GteFlag bits.
void Gte_TransformPoint(const SVec3& point, LVec3& out, u32& flag);
// screen: x in the low half, y in the high half; returns a quarter of the depth
i32 Gte_ProjectPoint(const SVec3& point, u32& screen, i32& fade, u32& flag);

void Instance_PlaceRelative(Instance& instance, const Instance& source,
                            // offset: along the axes of `source`
                            const SVec3& offset);

struct LocalBox {  // around an instance: x and z turn with the instance, y is the height above the instance
    i16 minX, minY, minZ, maxX, maxY, maxZ;
};
// Returns the first instance in a chain of threads that is inside the box around `reference`, null if there is none. Threads with ThreadFlag::NoContact are
// left out.
Instance* Instance_FindInLocalBox(const Instance& reference, Thread* first, const LocalBox& box);
