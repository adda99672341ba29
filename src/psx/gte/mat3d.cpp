/*
 * Does the double-precision arithmetic behind the precise transforms. A matrix is three rows, and
 * the scale of a product is the product of both scales, so multiplying two matrices in which 4096
 * is 1.0 leaves a factor of 4096 for the caller to divide out.
 */
#include "psx/gte/mat3d.h"
#include <cmath>
#include <numbers>

Vec3d Vec3d_Cross(const Vec3d& a, const Vec3d& b) { return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x}; }

bool Vec3d_Normalize(Vec3d& v) {
    const double length = std::sqrt(Vec3d_Dot(v, v));
    // Written as a negation so that a NaN length fails as well.
    if (!(length > 1e-9)) return false;
    v = v * (1 / length);
    return true;
}

Mat3d Mat3d_From(const GteMatrix& matrix) { return {{Vec3d_From(matrix.m[0]), Vec3d_From(matrix.m[1]), Vec3d_From(matrix.m[2])}}; }

Mat3d Mat3d_Transpose(const Mat3d& m) {
    const auto& [a, b, c] = m.row;
    return {{{a.x, b.x, c.x}, {a.y, b.y, c.y}, {a.z, b.z, c.z}}};
}

double Mat3d_Determinant(const Mat3d& m) { return Vec3d_Dot(m.row[0], Vec3d_Cross(m.row[1], m.row[2])); }

Mat3d Mat3d_FromEulerAngles(const Vec3d& angles) {
    constexpr double Turn = 2 * std::numbers::pi / 4096;
    const double cx = std::cos(angles.x * Turn), sx = std::sin(angles.x * Turn);
    const double cy = std::cos(angles.y * Turn), sy = std::sin(angles.y * Turn);
    const double cz = std::cos(angles.z * Turn), sz = std::sin(angles.z * Turn);
    const Mat3d aboutX{{{1, 0, 0}, {0, cx, -sx}, {0, sx, cx}}};
    const Mat3d aboutY{{{cy, 0, sy}, {0, 1, 0}, {-sy, 0, cy}}};
    const Mat3d aboutZ{{{cz, -sz, 0}, {sz, cz, 0}, {0, 0, 1}}};
    // A column vector is thus turned about z first, then x, then y.
    return Mat3d_MulMat(Mat3d_MulMat(aboutY, aboutX), aboutZ);
}

Mat3d Mat3d_MulMat(const Mat3d& a, const Mat3d& b) {
    Mat3d product;
    for (int i = 0; i < 3; i++) product.row[i] = b.row[0] * a.row[i].x + b.row[1] * a.row[i].y + b.row[2] * a.row[i].z;
    return product;
}
