// Projections and products of matrices on the geometry unit: each routine loads it, runs it and takes the results out.
#pragma once
#include "game/engine/math_types.h"
#include "psx/gte/gte.h"

i32 GeomLib_SquareRoot(i32 value);  // 8 significant bits: exact for powers of 4, else a little low

// --- projection: the result is a quarter of the last point's depth ---

struct GeomProjection {
    u32 screen[4];
    i32 fade;  // depth cue of the last point
    u32 flag;  // of all points
};
void GeomLib_LoadVertex(int slot, const SVec3& vertex);  // without a precise companion
u32 GeomLib_ProjectQuad(const SVec3 (&points)[4], GeomProjection& out);

// --- matrices ---

void GeomLib_MatrixMulInto(const Matrix& a, const Matrix& b, Matrix& out);  // the translation of out stays
LVec3 GeomLib_ApplyMatrix(const Matrix& matrix, const SVec3& v);
SVec3 GeomLib_ApplyMatrixShort(const Matrix& matrix, const SVec3& v);
LVec3 GeomLib_ApplyMatrixToLong(const Matrix& matrix, const LVec3& v);
LVec3 GeomLib_ApplyCurrentRotation(const SVec3& v);
LVec3 GeomLib_RotateLongVector(const LVec3& v);
void GeomLib_MatrixFromAnglesYXZ(const SVec3& angles, Matrix& out);  // Ry Rx Rz
