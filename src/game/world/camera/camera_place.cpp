/*
 * Finds the eye and the angles of cameras that are placed relative to something: to a kart, to the
 * first start position, or in front of a kart that is put down. Points are first given in the
 * frame of the kart or the start, then turned into world positions. `Camera_AnglesAlong` makes the
 * angles from the way between target and eye. It needs short ways, so positions in 256ths are
 * reduced to whole world units before the call.
 */
#include "game/world/camera/camera_place.h"
#include "core/ids/object.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"
#include "game/engine/transform.h"
#include "game/world/camera/camera_walls.h"
#include "game/world/collision/coll.h"
#include "game/world/kart/kart_motion.h"
#include "psx/gte/gte.h"

namespace {
using namespace ids;

constexpr i16 LooseHeading = 14;  // CameraMode::BehindLoose

// In the matrix 4096 stands for 1, so the shift by 12 brings the sums back to world units before
// the translation is added.
LVec3 transform(const Matrix& m, const SVec3& v) {
    const auto row = [&](int r) { return (m.m[r][0] * v.x + m.m[r][1] * v.y + m.m[r][2] * v.z) >> 12; };
    return {row(0) + m.t.x, row(1) + m.t.y, row(2) + m.t.z};
}
template <class V> LVec3 blend(const LVec3& now, const V& last, i32 weight) {  // weight: share of `last` in the result, in 256ths
    // With a weight of 192, a new value of 100 and a last value of 60 give (100 * 64 + 60 * 192) /
    // 256 = 70.
    const auto mix = [weight](i32 a, i32 b) { return (a * (256 - weight) + b * weight) >> 8; };
    return {mix(now.x, last.x), mix(now.y, last.y), mix(now.z, last.z)};
}

// way: 4096 from each point to the next. False: there are no points.
bool pointAt(ConsolePtr<SVec3> points, u32 count, i32 way, SVec3& out) {
    const SVec3* const list = points;
    // Has to come before `count - 1`, which would wrap round for an empty list.
    if (!count) return false;
    // Beyond the end, both neighbours are the last point, so the result rests there.
    const u32 i = std::min(u32(way) >> 12, count - 1);
    const SVec3 &a = list[i], &b = list[std::min(i + 1, count - 1)];
    const i32 t = way & 0xFFF;
    const auto mix = [t](i32 from, i32 to) { return i16(from + ((to - from) * t >> 12)); };
    out = {mix(a.x, b.x), mix(a.y, b.y), mix(a.z, b.z)};
    return true;
}
}  // namespace

SVec3 Camera_AnglesAlong(const LVec3& way) {
    // A way shorter than 32768 keeps this sum below 2^30, so it can't overflow.
    const i32 flat = i32(Gte_SquareRoot(u32(way.x * way.x + way.z * way.z)));
    return {i16(2048 - Math_Atan2(way.y, flat)), i16(Math_Atan2(way.x, way.z)), 0};
}

void Camera_PlaceBehindKart(RaceCamera& camera, const Driver& driver, CameraPlace& place, SVec3& lastEye, SVec3& angles) {
    Matrix_FromUpAndYaw(place.kart, driver.upVector, camera.mode == LooseHeading ? driver.cameraYaw : driver.headingYaw);
    if (const Instance* const kart = driver.kartInstance) place.kart.t = kart->matrix.t;
    place.eye = transform(place.kart, camera.follow.eye);
    LVec3 target = transform(place.kart, camera.follow.target);
    // After a reset, the last eye and target belong to another place, so nothing is blended in.
    if (!(camera.flags & CameraFlag::Reset)) {
        place.eye = blend(place.eye, lastEye, camera.follow.weight);
        target = blend(target, camera.lastTarget, camera.follow.weight);
    }
    // Keeps the blended target, so a sudden change fades over several frames. With a weight of
    // 128, half of the rest remains each time.
    camera.lastTarget = target;
    place.way = {place.eye.x - target.x, place.eye.y - target.y, place.eye.z - target.z};
    angles = Camera_AnglesAlong(place.way);
    lastEye = {i16(place.eye.x), i16(place.eye.y), i16(place.eye.z)};
}

bool Camera_FlyInPose(const FlyInPath& path, i32 total, i32 current, SVec3& position, SVec3& angles) {
    constexpr i32 TargetDrop = 96;
    const u32 most = std::max(path.eyeCount, path.targetCount);
    if (total <= 0) return false;
    // With 5 points, 1440 of 2880 ticks give 2048 * 5 = 10240, which is halfway between points 2
    // and 3. The last point is reached after 4/5 of the time, and a shorter list comes to rest
    // even earlier.
    const i32 way = i32(i64(std::clamp(current, 0, total)) * 4096 / total * most);
    SVec3 eye, target;
    if (!pointAt(path.eyes, path.eyeCount, way, eye) || !pointAt(path.targets, path.targetCount, way, target)) return false;
    target.y = i16(target.y - TargetDrop);

    const StartPosition& start = Game().level->start[0];
    SVec3 ground = start.position;
    Coll_FindGroundBelow(ground);
    Matrix frame;
    Matrix_FromAngles(frame, {start.angles.x, i16((start.angles.y + 1024) & 4095), start.angles.z});
    frame.t = {ground.x, ground.y, ground.z};
    const LVec3 from = transform(frame, eye), to = transform(frame, target);
    position = {i16(from.x), i16(from.y), i16(from.z)};
    angles = Camera_AnglesAlong({from.x - to.x, from.y - to.y, from.z - to.z});
    return true;
}

bool Camera_FlyIn(CameraView& out) {
    constexpr i32 Countdown = 3840, Behind = 960;  // ticks before the start: the flight begins at `Countdown` and ends at `Behind`
    const LevelHeader* const level = Game().level;
    if (!level || !level->flyIn || Game().startCountdown <= Behind) return false;
    // At a countdown of 2400, 1440 of 2880 ticks have passed. Above 3840 the difference is
    // negative, and `Camera_FlyInPose` stays at the first point.
    return Camera_FlyInPose(*level->flyIn.as<FlyInPath>(), Countdown - Behind, Countdown - Game().startCountdown, out.position, out.angles);
}

void Kart_AimRespawnCamera(Thread*, Driver* driver) {
    Driver& d = *driver;
    GameState& game = Game();
    if (d.respawnLatch || !d.maskObject || d.driverId >= std::size(game.viewRecords)) return;
    // The latch makes this a single placement: later calls leave the view alone until the latch is
    // cleared elsewhere.
    d.respawnLatch = 1;
    constexpr i32 Ahead = 750 * 256, Above = (250 + 192) * 256;
    const LVec3 offset = Body_ToWorld(d.bodyMatrix, {0, Above, Ahead});
    LVec3 kart = d.position, eye = {kart.x + offset.x, kart.y + offset.y, kart.z + offset.z};
    CameraWalls_KeepBefore(game.cameras[d.driverId], eye, kart);
    CameraView& view = game.viewRecords[d.driverId];
    view.position = {i16(eye.x >> 8), i16(eye.y >> 8), i16(eye.z >> 8)};
    // In 256ths, 750 units would be 192000, whose square doesn't fit into 32 bits.
    view.angles = Camera_AnglesAlong({(eye.x - kart.x) >> 8, (eye.y - kart.y) >> 8, (eye.z - kart.z) >> 8});
}
