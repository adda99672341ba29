// Points and directions in world units, y up. A yaw of 0 looks along +z, a yaw of 1024 (a quarter turn) along +x.
#pragma once
#include "game/engine/math_types.h"
#include <cmath>
#include <numbers>

struct Vec {
    double x = 0, y = 0, z = 0;
    Vec operator+(const Vec& o) const { return {x + o.x, y + o.y, z + o.z}; }
    Vec operator-(const Vec& o) const { return {x - o.x, y - o.y, z - o.z}; }
    Vec operator*(double f) const { return {x * f, y * f, z * f}; }
};
inline Vec cross(const Vec& a, const Vec& b) { return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x}; }
inline double dot(const Vec& a, const Vec& b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
inline double length(const Vec& a) { return std::sqrt(dot(a, a)); }
inline Vec mix(const Vec& a, const Vec& b, double share) { return a + (b - a) * share; }

inline constexpr double FullTurn = 4096;
inline double toRadians(double yaw) { return yaw * 2 * std::numbers::pi / FullTurn; }
inline Vec toLeft(double yaw) { return {std::cos(toRadians(yaw)), 0, -std::sin(toRadians(yaw))}; }
inline SVec3 toFile(const Vec& v) { return {i16(std::lround(v.x)), i16(std::lround(v.y)), i16(std::lround(v.z))}; }
