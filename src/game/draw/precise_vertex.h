// In the precise drawing modes, vertices have exact positions besides their integers. These functions pass the exact positions on when one vertex is derived
// from another, for example as the middle of an edge.
#pragma once
#include "game/engine/scratchpad.h"

struct PacketVertex {  // vertex of a polygon that will be cut at the near plane
    SVec3 position;
    u16 attribute;
    u8 colour[4];  // red, green, blue, and a byte that nothing reads
};
static_assert(sizeof(PacketVertex) == 12);

void Vertex_CopyAndInvalidate(ProjVertex& out, const LevelVertex& vertex, bool secondAttribute, bool withColour);
void PreciseVertex_Copy(PacketVertex& out, const ProjVertex& source);
void PreciseVertex_Alias(const SVec3& copy, const SVec3& source);                  // gives `copy` the exact position of `source`; both have the same integers
void PreciseVertex_LoadPair(const SVec3& middle, const SVec3& a, const SVec3& b);  // notes the exact middle between a and b for `middle`

// For polygons at the near plane: doubles the vertex's distance from the camera `times` times. Its place on the screen stays the same.
void PreciseVertex_Enlarge(ProjVertex& vertex, int times);
// Gives four fields another meaning: `screen` and `depth` get the doubled position, `isNear` and `tooNear` the low and the high byte of the depth beyond the
// near plane.
void PreciseVertex_Double(ProjVertex& vertex, i32 nearDepth);
// Sets `out` to the point where the edge between two doubled vertices meets the near plane.
void PreciseVertex_LoadTriangle(ProjVertex& out, const ProjVertex& a, const ProjVertex& b);

// These functions give the geometry unit the exact positions of its input vertices V0 to V2. Call them after loading the integers.
void PreciseVertex_LoadOne(const SVec3& vertex);  // into V0
void PreciseVertex_LoadOffset(int slot, const ProjVertex& vertex, const SVec3& integers, int enlarged = 0);
