// Vertices that the drawers derive from others (copies, middles, cut edges) take their precise companions along. Without a precise mode
// only the integers move.
#pragma once
#include "game/engine/scratchpad.h"

struct PacketVertex {  // of a polygon that waits for the pass at the near plane
    SVec3 position;
    u16 attribute;
    u8 colour[4];  // the last byte is negative for a vertex that was too near
};
static_assert(sizeof(PacketVertex) == 12);

void Vertex_CopyAndInvalidate(ProjVertex& out, const LevelVertex& vertex, bool secondAttribute, bool withColour);
void PreciseVertex_Copy(PacketVertex& out, const ProjVertex& source);
void PreciseVertex_Alias(const SVec3& copy, const SVec3& source);                  // the copy's integers are the source's
void PreciseVertex_LoadPair(const SVec3& middle, const SVec3& a, const SVec3& b);  // for the middle of an edge

// For the pass at the near plane. Enlarged: as often doubled as told.
void PreciseVertex_Enlarge(ProjVertex& vertex, int times);
// The position doubled, in place of the projected one, and how far it lies behind the plane.
void PreciseVertex_Double(ProjVertex& vertex, i32 nearDepth);
// Where the edge of two doubled vertices meets the near plane.
void PreciseVertex_LoadTriangle(ProjVertex& out, const ProjVertex& a, const ProjVertex& b);

// Companions of V0 to V2, after the integers were loaded.
void PreciseVertex_LoadOne(const SVec3& vertex);  // V0
void PreciseVertex_LoadOffset(int slot, const ProjVertex& vertex, const SVec3& integers, int enlarged = 0);
