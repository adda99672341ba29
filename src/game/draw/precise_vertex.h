// In the precise drawing modes, vertices have exact positions besides their integers. These functions pass the exact positions on when one vertex is derived
// from another, for example as the middle of an edge.
#pragma once
#include "game/engine/scratchpad.h"

struct PacketVertex {  // vertex of a polygon that the near plane may cut
    SVec3 position;
    u16 attribute;
    u8 colour[4];  // red, green, blue; the last byte has no effect
};
static_assert(sizeof(PacketVertex) == 12);

void Vertex_CopyAndInvalidate(ProjVertex& out, const LevelVertex& vertex, bool secondAttribute, bool withColour);
void PreciseVertex_Copy(PacketVertex& out, const ProjVertex& source);
void PreciseVertex_Alias(const SVec3& copy, const SVec3& source);  // gives `copy` the exact position of `source`; both must have the same integer coordinates
void PreciseVertex_LoadPair(const SVec3& middle, const SVec3& a, const SVec3& b);  // notes the exact middle between a and b for `middle`

// Doubles the distance from the camera `times` times. The place on the screen stays the same.
void PreciseVertex_Enlarge(ProjVertex& vertex, int times);
// `screen` and `depth` get the doubled position; `isNear` and `tooNear` get the low and high byte of the depth beyond the near plane.
void PreciseVertex_Double(ProjVertex& vertex, i32 nearDepth);
// Sets `out` to the point where the near plane cuts the edge. `a` and `b` must be doubled.
void PreciseVertex_LoadTriangle(ProjVertex& out, const ProjVertex& a, const ProjVertex& b);

// Call these functions after loading the integers into the geometry unit.
void PreciseVertex_LoadOne(const SVec3& vertex);  // sets the exact position of V0
void PreciseVertex_LoadOffset(int slot, const ProjVertex& vertex, const SVec3& integers, int enlarged = 0);
