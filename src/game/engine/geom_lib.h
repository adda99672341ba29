// The console's geometry library: each routine loads the geometry unit, runs it and takes the results out. The game itself mostly drives
// the unit directly; here stands what it calls, and the rest of the library for code that is brought over.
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
u32 GeomLib_ProjectTriangle(const SVec3 (&points)[3], GeomProjection& out);
u32 GeomLib_ProjectQuad(const SVec3 (&points)[4], GeomProjection& out);
// The facing; out and depth are left alone when it is not above 0. The flag is that of the last point.
i32 GeomLib_ProjectQuadCullAverage(const SVec3 (&points)[4], GeomProjection& out, u32& depth);
i32 GeomLib_NormalClip(u32 a, u32 b, u32 c);

// --- light: colours by the light matrices ---

GteColour GeomLib_LightNormal(const SVec3& normal);
void GeomLib_LightNormal3(const SVec3 (&normals)[3], GteColour (&out)[3]);
GteColour GeomLib_LightNormalDepth(const SVec3& normal, GteColour colour, i16 fade);
GteColour GeomLib_LightNormalColour(const SVec3& normal, GteColour colour);
void GeomLib_LightNormalColour3(const SVec3 (&normals)[3], GteColour colour, GteColour (&out)[3]);
GteColour GeomLib_DepthCueColour(GteColour colour, i16 fade);
GteColour GeomLib_ColourDepthCue(const LVec3& light, GteColour colour, i16 fade);
GteColour GeomLib_ColourColour(const LVec3& light, GteColour colour);
LVec3 GeomLib_LightMatrixApply(const SVec3& normal);

// --- matrices ---

void GeomLib_MatrixMulInto(const Matrix& a, const Matrix& b, Matrix& out);  // the translation of out stays
void GeomLib_MatrixMulLeft(Matrix& a, const Matrix& b);                     // into a, without translation
void GeomLib_MatrixMulRight(const Matrix& a, Matrix& b);                    // into b, without translation
void GeomLib_RotateRows(Matrix& matrix);                                    // each row by the unit's rotation
void GeomLib_ComposeMatrix(const Matrix& a, const Matrix& b, Matrix& out);  // the translation of b cut to 16 bits
void GeomLib_ComposeMatrixLong(const Matrix& a, const Matrix& b, Matrix& out);
LVec3 GeomLib_ApplyMatrix(const Matrix& matrix, const SVec3& v);
SVec3 GeomLib_ApplyMatrixShort(const Matrix& matrix, const SVec3& v);
LVec3 GeomLib_ApplyMatrixToLong(const Matrix& matrix, const LVec3& v);
LVec3 GeomLib_ApplyCurrentRotation(const SVec3& v);
LVec3 GeomLib_RotateLongVector(const LVec3& v);
void GeomLib_ScaleMatrixRows(Matrix& matrix, const LVec3& factors);
void GeomLib_MatrixFromAnglesXYZ(const SVec3& angles, Matrix& out);       // Rx Ry Rz
void GeomLib_MatrixFromAnglesYXZ(const SVec3& angles, Matrix& out);       // Ry Rx Rz
void GeomLib_MatrixFromAnglesStepwise(const SVec3& angles, Matrix& out);  // Rz Ry Rx
void GeomLib_RotateMatrixX(i32 angle, Matrix& matrix);
void GeomLib_RotateMatrixY(i32 angle, Matrix& matrix);
void GeomLib_RotateMatrixZ(i32 angle, Matrix& matrix);

// --- settings of the unit ---

void Geom_Init();
void Geom_SetOffset(i32 x, i32 y);
void Geom_SetScreen(i32 distance);
void GeomLib_SetBackColour(i32 r, i32 g, i32 b);
void GeomLib_SetFarColour(i32 r, i32 g, i32 b);
i32 GeomLib_SetFogStart(i32 start, i32 distance);
void GeomLib_SetFogRange(i32 start, i32 end, i32 distance);  // nothing for a range below 100
