// Projections, rotations, matrix products and a square root, mostly on the geometry unit.
#pragma once
#include "game/engine/math_types.h"
#include "psx/gte/gte.h"

i32 GeomLib_SquareRoot(i32 value);  // uses the 7 or 8 highest bits of the value, so a large root may be slightly too low

struct GeomProjection {
    u32 screen[4];
    i32 fade;  // depth cue of the last point; never read
    u32 flag;  // GteFlag bits that any of the points has set; never read
};
void GeomLib_LoadVertex(int slot, const SVec3& vertex);                  // slot: 0 to 2; the slot's precise vertex becomes invalid
u32 GeomLib_ProjectQuad(const SVec3 (&points)[4], GeomProjection& out);  // returns a quarter of the last point's depth

void GeomLib_MatrixMulInto(const Matrix& a, const Matrix& b, Matrix& out);  // `out` keeps its translation
LVec3 GeomLib_ApplyMatrix(const Matrix& matrix, const SVec3& v);
SVec3 GeomLib_ApplyMatrixShort(const Matrix& matrix, const SVec3& v);
LVec3 GeomLib_ApplyMatrixToLong(const Matrix& matrix, const LVec3& v);
LVec3 GeomLib_ApplyCurrentRotation(const SVec3& v);
LVec3 GeomLib_RotateLongVector(const LVec3& v);
void GeomLib_MatrixFromAnglesYXZ(const SVec3& angles, Matrix& out);  // turns about z first, then about x, then about y
