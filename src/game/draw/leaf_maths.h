// Small calculations of the drawing code, for example for colours, clipping and visibility.
#pragma once
#include "game/engine/scratchpad.h"

u32 Color_Lerp(u32 a, u32 b, i32 t);  // red, green and blue; t: 0 for a, 4096 for b

struct ClipVertex {
    float x, y, z;
    float distance;  // from the plane, below 0 behind the plane
    float r, g, b, u, v;
};
void Clip_LerpToPlane(ClipVertex& out, const ClipVertex& inside, const ClipVertex& outside);  // sets `out` to the point where the edge meets the plane

namespace ViewSide {
inline constexpr u32 Near = 1, Right = 2, Left = 4, Bottom = 8, Top = 16, All = 31;
}
struct FrustumResult {
    u32 sides;  // ViewSide bits of the sides beyond which all points lie
    bool visible() const { return sides == 0; }
};
// Tests points of the level in the view that Camera_LoadViewState loaded last.
FrustumResult Gte_FrustumCullTest(const ProjVertex* const* points, int count);

bool Quad_AllVertexFlagsSet(const ProjVertex* const (&corners)[4]);  // true: all corners are too near
struct FaceFlags {
    u32 triangles;  // 4: the first triangle isn't black, 8: the second isn't
    u32 colours;    // the colours of all corners, combined by "or"
};
FaceFlags Face_CombineVertexFlags(const ProjVertex* const (&corners)[4], u32 mask);
void Prim_SplitQuadUVs(VertexBlock& block);  // calculates the texture coordinates of points 4 to 8, the middles between the corners

bool Vec3_NormalizedNegated(const LVec3& vector, SVec3& out);  // sets the length to 4096; false: the vector is 0, and `out` keeps its value
