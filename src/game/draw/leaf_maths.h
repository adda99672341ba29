// Small steps of the drawing code: colours, clipping, what is in sight, texture coordinates of split faces.
#pragma once
#include "game/engine/scratchpad.h"

u32 Color_Lerp(u32 a, u32 b, i32 t);  // red, green and blue; t 0 to 4096

struct ClipVertex {
    float x, y, z;
    float distance;  // from the plane, below 0 behind it
    float r, g, b, u, v;
};
void Clip_LerpToPlane(ClipVertex& out, const ClipVertex& inside, const ClipVertex& outside);  // where the edge meets the plane

namespace ViewSide {
inline constexpr u32 Near = 1, Right = 2, Left = 4, Bottom = 8, Top = 16, All = 31;
}
struct FrustumResult {
    u32 sides;  // of ViewSide: beyond which all the points lie
    bool visible() const { return sides == 0; }
};
// Of points of the level, in the view that Camera_LoadViewState loaded last.
FrustumResult Gte_FrustumCullTest(const ProjVertex* const* points, int count);

bool Quad_AllVertexFlagsSet(const ProjVertex* const (&corners)[4]);  // all are too near
struct FaceFlags {
    u32 triangles;  // 4 the first has a colour, 8 the second
    u32 colours;
};
FaceFlags Face_CombineVertexFlags(const ProjVertex* const (&corners)[4], u32 mask);
void Prim_SplitQuadUVs(VertexBlock& block);  // texture coordinates of the middles, from those of the corners

bool Vec3_NormalizedNegated(const LVec3& vector, SVec3& out);  // to 4096; false and nothing done for 0
