// Small calculations of the drawing code, for example for colours, clipping and visibility.
#pragma once
#include "game/engine/scratchpad.h"

u32 Color_Lerp(u32 a, u32 b, i32 t);  // `t`: 0 for a, 4096 for b; the top byte becomes 0

struct ClipVertex {
    float x, y, z;
    float distance;  // distance from the plane that cuts; below 0 on the side that is cut off
    float r, g, b, u, v;
};
void Clip_LerpToPlane(ClipVertex& out, const ClipVertex& inside, const ClipVertex& outside);  // sets `out` to the point where the edge meets the plane

namespace ViewSide {
inline constexpr u32 Near = 1, Right = 2, Left = 4, Bottom = 8, Top = 16, All = 31;
}
struct FrustumResult {
    u32 sides;  // ViewSide bits of the sides beyond which all points lie; 0: something may be in sight
    bool visible() const { return sides == 0; }
};
// Uses the view that `Camera_LoadViewState` loaded last.
FrustumResult Gte_FrustumCullTest(const ProjVertex* const* points, int count);

bool Quad_AllVertexFlagsSet(const ProjVertex* const (&corners)[4]);  // true: all corners are too near to be visible
struct FaceFlags {
    u32 triangles;  // 4: the first triangle has a corner that isn't black, 8: the second has one; black translucent triangles can't be seen
    u32 colours;    // the colours of all corners, combined by "or"; no drawing code reads this
};
FaceFlags Face_CombineVertexFlags(const ProjVertex* const (&corners)[4], u32 mask);
void Prim_SplitQuadUVs(VertexBlock& block);  // calculates the texture coordinates of points 4 to 8, the middles between the corners

// `out` gets length 4096. False: the vector is 0, and `out` keeps its value
bool Vec3_NormalizedNegated(const LVec3& vector, SVec3& out);
