// Matrix maths in double precision. 4096 is a full turn in angles, and 1.0 in most matrices.
#pragma once
#include "psx/gte/gte.h"

struct Vec3d {
    double x, y, z;

    Vec3d operator+(const Vec3d& o) const { return {x + o.x, y + o.y, z + o.z}; }
    Vec3d operator-(const Vec3d& o) const { return {x - o.x, y - o.y, z - o.z}; }
    Vec3d operator*(double k) const { return {x * k, y * k, z * k}; }
};
struct Mat3d {
    Vec3d row[3];
};

inline double Vec3d_Dot(const Vec3d& a, const Vec3d& b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
Vec3d Vec3d_Cross(const Vec3d& a, const Vec3d& b);
bool Vec3d_Normalize(Vec3d& v);  // false, and `v` unchanged, if the vector is too short

template <class T> Vec3d Vec3d_From(const T* v) { return {double(v[0]), double(v[1]), double(v[2])}; }
Mat3d Mat3d_From(const GteMatrix& matrix);
Mat3d Mat3d_Transpose(const Mat3d& m);
double Mat3d_Determinant(const Mat3d& m);

Mat3d Mat3d_FromEulerAngles(const Vec3d& angles);  // product of the rotations about y, x and z, in this order; here 1.0 is 1, not 4096
Mat3d Mat3d_MulMat(const Mat3d& a, const Mat3d& b);
inline Vec3d Mat3d_MulVec(const Mat3d& m, const Vec3d& v) { return {Vec3d_Dot(m.row[0], v), Vec3d_Dot(m.row[1], v), Vec3d_Dot(m.row[2], v)}; }
inline Vec3d Pgeo_MatVecTranslate(const Mat3d& m, const Vec3d& v, const Vec3d& translation) { return Mat3d_MulVec(m, v) + translation * 4096; }
