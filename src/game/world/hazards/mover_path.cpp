/*
 * Places movers on their paths and turns them to suit. Mover_FollowPointPath goes by distance:
 * progress counts world units past the present point. Mover_FollowTimedPath goes by time:
 * pathTime, in milliseconds, decides the stretch, and a point can hold the mover until a lap is
 * reached or the karts are gone. Both keep their place in the Mover between calls. The helpers for
 * rotation replace the whole 3x3 part, so the last one to write in a call wins.
 */
#include "game/world/hazards/mover_path.h"
#include "core/ids/object.h"
#include "game/engine/driver.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "game/world/hazards/mover_switches.h"
#include <cmath>
#include <cstring>

namespace {
using namespace ids;

constexpr u16 HiddenPoint = 0x8000;

float distance(const SVec3& a, const SVec3& b) {  // std::hypot may give different results on different machines
    const double x = b.x - a.x, y = b.y - a.y, z = b.z - a.z;
    return float(std::sqrt(x * x + y * y + z * z));
}
void placeBetween(Instance& instance, const SVec3& a, const SVec3& b, float t) {
    const auto mix = [t](i16 from, i16 to) { return i32(std::lround(float(from) + float(to - from) * t)); };
    instance.matrix.t = {mix(a.x, b.x), mix(a.y, b.y), mix(a.z, b.z)};
}

// Returns the present point if the mover stops there.
i32 nextPoint(Mover& state, const MoverPath& path) {
    // At point 3 of 0 to 3 and going forward, endMode 0 gives point 0, endMode 1 gives point 2 and
    // reverses state.direction, and other modes give 3. A path with a single point stops in any
    // mode.
    const i32 next = state.point + state.direction;
    if (next >= 0 && next < path.count) return next;
    if (path.endMode == 0) return next < 0 ? path.count - 1 : 0;
    if (path.endMode == 1 && path.count > 1) {
        state.direction = -state.direction;
        return state.point + state.direction;
    }
    return state.point;
}

bool kartIsNear(const SVec3& place, i32 radius) {
    for (const Ptr<Driver> driver : Game().drivers) {
        if (!driver) continue;
        const i64 x = (driver->position.x >> 8) - place.x, z = (driver->position.z >> 8) - place.z;
        if (x * x + z * z < i64(radius) * radius) return true;
    }
    return false;
}
bool holdsMover(const Mover& state, const MoverPath& path, const MoverPoint& point) {
    if (MoverSwitch_Any()) return false;
    const Driver* const leader = Game().driversByRank[0];
    const i32 lap = leader ? leader->lapIndex + 1 : 1;
    // Laps count from 1 here. With point.lap 2 and lapStep 1, the mover waits for the leader's
    // second lap, and after one cycle for the third.
    if (point.lap && lap < point.lap + state.cycles * path.lapStep) return true;
    return point.radius && kartIsNear(point.position, point.radius * 16);
}

void turnMover(Mover& state, const MoverPath& path, const MoverDescription& description, Matrix& matrix, float travelled, i32 elapsedMs) {
    constexpr float RollLength = 6.283f;  // circumference of a circle with radius 1
    constexpr i32 Round = 4096 * 256;
    const bool rolls = description.flags & MoverFlag::Rolls;
    if (!rolls && (!path.spin || (description.flags & MoverFlag::KeepsRotation))) return;
    // A rolling mover turns once per circumference, which is about 402 units for the radius of 64
    // that is used in place of 0.
    const float turn = rolls ? travelled * 4096 / (float(path.radius ? path.radius : 64) * RollLength) : float(path.spin) * float(elapsedMs) / 1000;
    // The angle is kept in 256ths of a unit, so the fractions of short frames aren't lost: a spin
    // of 100 over 16 ms is 1.6 units, stored as 409.
    state.turned = (state.turned + i32(turn * 256)) & (Round - 1);
    Matrix_AxisRotation(matrix, rolls ? 0 : 1, state.turned >> 8);
}

void faceWay(Mover& state, const MoverDescription& description, Matrix& matrix, const SVec3& from, const SVec3& to, i32 elapsedMs) {
    const float length = distance(from, to);
    if (length > 0) Motion_SmoothFacingMatrix(state.facing, description.flags, matrix, float(to.x - from.x) / length, float(to.z - from.z) / length, elapsedMs);
}
}  // namespace

void Motion_SmoothFacingMatrix(float (&facing)[2], u32 flags, Matrix& matrix, float x, float z, i32 elapsedMs) {
    constexpr float TurnMs = 250, Least = 0.001f;
    if (!(flags & MoverFlag::FacesWay)) return;
    const float share = std::min(float(elapsedMs) / TurnMs, 1.f);
    // Blends directions instead of angles, so there is no jump where a yaw wraps around. After 50
    // ms the share is 0.2, and (0, 1) on its way to (1, 0) becomes (0.2, 0.8), scaled to length 1
    // below. From (0, 0), the state of a new mover, the first step faces the way at once.
    facing[0] += (x - facing[0]) * share;
    facing[1] += (z - facing[1]) * share;
    const float length = std::sqrt(facing[0] * facing[0] + facing[1] * facing[1]);
    // During a complete reversal the vector can shrink to almost nothing. The matrix then keeps
    // its last rotation, and nothing is divided by zero.
    if (length <= Least) return;
    const i16 across = i16(facing[0] / length * 4096), ahead = i16(facing[1] / length * 4096);
    const i16 turned[3][3] = {{ahead, 0, across}, {0, 4096, 0}, {i16(-across), 0, ahead}};
    std::memcpy(matrix.m, turned, sizeof matrix.m);
}

void Matrix_AxisRotation(Matrix& matrix, int axis, i32 angle) {
    const SinCos turn = Math_SinCos(angle);
    const int a = (axis + 1) % 3, b = (axis + 2) % 3;
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column) matrix.m[row][column] = row == column ? 4096 : 0;
    matrix.m[a][a] = matrix.m[b][b] = i16(turn.cosine);
    matrix.m[a][b] = i16(-turn.sine);
    matrix.m[b][a] = i16(turn.sine);
}

void Mover_FollowPointPath(Instance& instance, Mover& state, const MoverPath& path, const MoverDescription& description, Matrix& matrix, i32 elapsedMs) {
    const MoverPoint* const points = path.points;
    if (!state.direction) state.direction = 1;
    state.point = Math_Clamp(state.point, 0, path.count - 1);
    state.progress += state.speed[state.direction < 0] * float(elapsedMs) / 1000;
    i32 next = nextPoint(state, path);
    float length = distance(points[state.point].position, points[next].position);
    // With stretches of 100 units, a progress of 230 passes two points and leaves 30. The limit on
    // passed ends the loop when the points coincide, as a length of 0 would be reached again and
    // again.
    for (i32 passed = 0; passed < 2 * path.count && next != state.point && state.progress >= length; ++passed) {
        state.progress -= length;
        state.point = next;
        next = nextPoint(state, path);
        length = distance(points[state.point].position, points[next].position);
    }
    if (next == state.point || state.progress >= length) state.progress = 0;  // the mover stops here, or the path is too short for the speed
    placeBetween(instance, points[state.point].position, points[next].position, length > 0 ? state.progress / length : 0);
    faceWay(state, description, matrix, points[state.point].position, points[next].position, elapsedMs);
    matrix.t = instance.matrix.t;
}

int Mover_FollowTimedPath(Instance& instance, Mover& state, const MoverPath& path, const MoverDescription& description, Matrix& matrix, i32 elapsedMs) {
    const MoverPoint* const points = path.points;
    if (!path.unit) return 0;
    const i32 unit = path.unit;
    state.point = Math_Clamp(state.point, 0, path.count - 1);
    state.pathTime += elapsedMs;
    for (i32 passed = 0; passed < path.count; ++passed) {
        const MoverPoint& point = points[state.point];
        // Time is cut back to the point's own time, so the mover stands there and, once released,
        // doesn't rush to make up for the wait.
        if (holdsMover(state, path, point)) state.pathTime = std::min(state.pathTime, point.time * unit);
        const bool atEnd = state.point + 1 >= path.count;
        if (!atEnd && state.pathTime < points[state.point + 1].time * unit) break;
        if (atEnd && state.pathTime <= point.time * unit) break;
        if (atEnd) {
            const i32 loop = std::min<i32>(path.loopPoint, path.count - 1);
            // The time beyond the last point is dropped. Counting the cycle raises the lap that
            // holdsMover asks for, unless lapStep is 0.
            ++state.cycles;
            state.pathTime = points[loop].time * unit;
            state.point = loop;
            break;
        }
        ++state.point;
    }
    // At the last point, both ends are the same, so span is 0 and the mover stands on that point.
    const MoverPoint &from = points[state.point], &to = points[std::min<i32>(state.point + 1, path.count - 1)];
    if (from.flags & HiddenPoint) {
        instance.flags |= InstanceFlag::Hidden;
        if (MoverSwitch_Held()) state.pathTime += 16 * unit;  // a mover that a developer's switch stops would otherwise stay hidden
        return 1;
    }
    instance.flags &= ~InstanceFlag::Hidden;
    const i32 span = (to.time - from.time) * unit;
    const float t = span > 0 ? std::clamp(float(state.pathTime - from.time * unit) / float(span), 0.f, 1.f) : 0;
    placeBetween(instance, from.position, to.position, t);
    const i32 x = to.position.x - from.position.x, z = to.position.z - from.position.z;
    if ((x || z) && !(description.flags & MoverFlag::KeepsRotation)) Matrix_AxisRotation(matrix, 1, Math_Atan2(x, z));
    faceWay(state, description, matrix, from.position, to.position, elapsedMs);
    const float travelled = span > 0 ? distance(from.position, to.position) * float(elapsedMs) / float(span) : 0;
    turnMover(state, path, description, matrix, travelled, elapsedMs);
    matrix.t = instance.matrix.t;
    return 0;
}
