/*
 * Picks a camera rule from the level's zone list by the checkpoint the kart is at, and works out
 * the pose for that rule. `CameraZone_Follow` notices a change of record, decodes it into the
 * mode's fields of `RaceCamera` and raises the flags; `CameraZone_Place` then runs the code for
 * the mode. Rails, paths and orbits keep their progress in those fields between frames. Rules that
 * aim at the kart build a pose in 256ths and hand it to `Camera_ShowPose`.
 */
#include "game/world/camera/camera_zones.h"
#include "core/ids/game_mode.h"
#include "core/ids/object.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"
#include "game/engine/transform.h"
#include "game/world/camera/camera_follow.h"
#include "game/world/camera/camera_place.h"
#include "game/world/camera/camera_pose.h"
#include "game/world/camera/camera_walls.h"
#include "game/world/kart/kart_body.h"
#include <cstdlib>
#include <cstring>

namespace {
using namespace ids;

struct ZoneRecord {
    CameraZoneHead head;
    i16 words[10];  // `head.rule` decides how many words are used
};
// Records differ in length, so this is needed both to copy one and to step to the next. A negative
// rule has the size of its positive twin.
i16 bytesOf(const CameraZoneHead& head) { return CameraRuleBytes[std::abs(head.rule)]; }

SVec3 vectorAt(const i16* words) { return {words[0], words[1], words[2]}; }

bool applies(const LevelHeader& level, i16 zone, u8 here) {
    if (zone == here) return true;
    // A negative zone becomes a huge number here and is refused before it can serve as an index.
    if (u32(zone) >= level.checkpointCount) return false;
    const Checkpoint& p = level.checkpoints[zone];
    return p.next == here || p.otherNext == here || p.previous == here || p.otherPrevious == here;
}
// Returns the console address of the record for the checkpoint `here`, otherwise of one for a neighbouring checkpoint; 0: none.
u32 findZone(const LevelHeader& level, u8 here) {
    const i16* const count = level.cameraZones.as<i16>();
    const u8* record = reinterpret_cast<const u8*>(count + 1);
    u32 found = 0;
    for (i32 i = 0; i < *count; ++i) {
        CameraZoneHead head;
        std::memcpy(&head, record, sizeof head);
        // Later neighbours replace earlier ones, while an exact match ends the loop and so wins
        // over all of them.
        if (applies(level, head.zone, here)) found = PsxSpace_ToConsole(record);
        if (head.zone == here) break;
        record += sizeof head + std::size_t(bytesOf(head));
    }
    return found;
}

void setBehind(RaceCamera& camera, const i16* words) {
    // squared distances between camera and kart
    constexpr i32 Near = 65536, Far = 0x18FFFF, Range = 0x180000;
    const SVec3 v = vectorAt(words);
    const i32 size = v.x * v.x + v.y * v.y + v.z * v.z;
    camera.follow.eye = v;
    camera.follow.target = vectorAt(words + 3);
    // The weight grows with the squared length of the offset: (0, 0, 768) has 589824, which gives
    // 128 + 524288 * 112 / 1572864 = 165.
    camera.follow.weight = i16(size <= Near ? 128 : size > Far ? 240 : 128 + i64(size - Near) * 112 / Range);
}
void setPath(RaceCamera& camera, const LevelHeader& level, const i16* words) {
    camera.path.motion = {level.checkpoints.get() + words[0], 0, false};
    camera.path.speed = words[1];
}
void enter(RaceCamera& camera, const LevelHeader& level, const ZoneRecord& record) {
    const bool reversed = record.head.rule < 0;
    const i16* const w = record.words;
    // Progress and speed of the last rule must not leak into the new one.
    std::memset(camera.words, 0, sizeof camera.words);
    camera.mode = i16(std::abs(record.head.rule));
    switch (camera.mode) {
    case CameraMode::Pose: camera.fixed = {vectorAt(w), vectorAt(w + 3)}; break;
    case CameraMode::Watch:
    case CameraMode::WatchFar: camera.fixed = {vectorAt(w), {}}; break;
    case CameraMode::Overhead: camera.overhead = {w[0], w[1], reversed}; break;
    case CameraMode::Behind:
    case CameraMode::BehindLoose: setBehind(camera, w); break;
    case CameraMode::Path:
    case CameraMode::PathWatch: setPath(camera, level, w); break;
    case CameraMode::Orbit: camera.orbit = {{0, w[0], w[1], w[2]}, reversed}; break;
    case CameraMode::Rail: camera.rail = {vectorAt(w), vectorAt(w + 3), 0, 0}; break;
    default: break;
    }
}

SVec3 placeOf(const Driver& driver) { return {i16(driver.position.x >> 8), i16(driver.position.y >> 8), i16(driver.position.z >> 8)}; }
void aimAt(const RaceCamera& camera, const Driver& driver, CameraView& out) {
    AimMotion aim;
    Motion_AimAngles(aim, driver.position, out.position, out.angles);
    // Height of the aim point over the kart: camera at 500, kart at 100 and `distance.y` 336 give
    // 64. It is added to the kart's shown place, so that the target keeps its fractions.
    const i32 aimHeight = out.position.y - (driver.position.y >> 8) - aim.distance.y;
    CameraPose pose{};
    pose.eye = {out.position.x * 256, out.position.y * 256, out.position.z * 256};
    pose.target = Kart_ShownPlace(driver);
    pose.target.y += aimHeight * 256;
    Camera_ShowPose(camera, driver, pose, 0, out);
}

void placeOverhead(const RaceCamera& camera, const Driver& driver, CameraView& out) {
    constexpr i16 Down = 1024;
    out.position = placeOf(driver);
    out.position.y = i16(out.position.y + camera.overhead.height);
    // The mask keeps the yaw within one turn of 4096: heading 3000 + 2048 = 5048 becomes 952.
    out.angles = {Down, i16((camera.overhead.withKart ? driver.headingYaw + 2048 : camera.overhead.yaw + 1024) & 4095), 0};
}

// The camera chases the kart's projection on the line. Its speed changes by 1 in each call, so
// that it starts and turns softly.
void placeOnRail(RaceCamera& camera, const Driver& driver, CameraView& out) {
    constexpr i32 MostSpeed = 29;
    auto& rail = camera.rail;
    const i32 x = rail.end.x - rail.start.x, y = rail.end.y - rail.start.y, z = rail.end.z - rail.start.z;
    const i32 length = Math_LengthFixed(x, y, z);
    const i32 kart = Vec_ProjectOnSegment(rail.start, rail.end, placeOf(driver));
    rail.speed = std::clamp(rail.speed + (kart > rail.progress ? 1 : -1), -MostSpeed, MostSpeed);
    // Without this stop the camera would overshoot and swing to and fro around the kart's
    // projection.
    if (std::abs(kart - rail.progress) <= std::abs(rail.speed)) rail.speed = 0;
    rail.progress = std::clamp(rail.progress + Fps60_Halve(rail.speed), 0, length);
    // A rail whose ends coincide has length 0 and keeps the camera at its start.
    const auto on = [&](i16 start, i32 way) { return i16(start + (length ? i64(way) * rail.progress / length : 0)); };
    out.position = {on(rail.start.x, x), on(rail.start.y, y), on(rail.start.z, z)};
    aimAt(camera, driver, out);
}

// The mean of two positions on the path rounds the path's corners.
void placeOnPath(RaceCamera& camera, const Driver& driver, CameraView& out) {
    constexpr i32 Reach = 192;
    auto& path = camera.path;
    if (!path.motion.point || (Game().gameMode & GameMode::SceneLevel)) return;
    SVec3 now{};
    // Called to advance the stored motion; `now` isn't read afterwards.
    Motion_FollowPath(path.motion, now, path.speed, true);
    const auto placeAt = [&path](i32 way) {  // position on the path, `way` units ahead of the present position
        // A copy, so that looking ahead and back doesn't move the camera along.
        PathMotion from = path.motion;
        const i32 ahead = from.progress + way;
        from.progress = 0;  // `ahead` counts from the point that was passed last
        SVec3 at{};
        // A negative speed turns the sign, so that `way` still counts in the direction of travel.
        Motion_FollowPath(from, at, path.speed < 0 ? -ahead : ahead, false);
        return at;
    };
    const SVec3 before = placeAt(-Reach), after = placeAt(Reach);
    out.position = {i16((before.x + after.x) / 2), i16((before.y + after.y) / 2), i16((before.z + after.z) / 2)};
    aimAt(camera, driver, out);
}

void placeOnOrbit(RaceCamera& camera, const Driver& driver, CameraView& out) {
    AimMotion aim;
    SVec3 place, angles;
    const OrbitMotion& orbit = camera.orbit.motion;
    Motion_OrbitStep(camera.orbit.motion, aim, driver.position, camera.orbit.reversed, place, angles);
    // `orbit` refers to the stored motion, so this is the angle after the step. `place` and
    // `angles` stay unused, because the pose is built again with fractions.
    const auto [sine, cosine] = Math_SinCos(orbit.angle);
    const LVec3 kart = Kart_ShownPlace(driver);
    const i32 aimHeight = orbit.height - aim.distance.y;
    CameraPose pose{};
    // The sine is in 4096ths, so a shift by 4 leaves 256ths: 4096 * 600 >> 4 = 153600 = 600 * 256.
    pose.eye = {kart.x + (sine * orbit.radius >> 4), kart.y + orbit.height * 256, kart.z + (cosine * orbit.radius >> 4)};
    pose.target = {kart.x, kart.y + aimHeight * 256, kart.z};
    Camera_GlideFromLastMode(camera, driver, out, pose);
    // With `blendFrames` at its full count the target is raised or lowered to the chase camera's
    // height, at 0 it has the orbit's. The walls come afterwards, as they must see the final
    // positions.
    pose.target.y += (Camera_ChaseEntry(camera).targetHeight - aimHeight) * 256 * camera.blendFrames / Camera_BlendFrames();
    CameraWalls_KeepBefore(camera, pose.eye, pose.target);
    Camera_ShowPose(camera, driver, pose, 0, out);
}

void placeAtDriver(const Driver& driver, bool isLevel, CameraView& out) {
    constexpr i16 AboveHead = 100, HalfTurn = 2048;  // HalfTurn: without it, the picture would be upside down
    out.position = placeOf(driver);
    out.position.y = i16(out.position.y + AboveHead);
    out.angles = isLevel ? SVec3{0, driver.headingYaw, 0} : driver.rotation;
    out.angles.z = i16(out.angles.z + HalfTurn);
}
}  // namespace

void CameraZone_Follow(RaceCamera& camera) {
    const LevelHeader* const level = Game().level;
    if (!level || !camera.driver) return;
    const u32 found = level->cameraZones ? findZone(*level, camera.driver->zoneByte) : 0;
    // The same record must not restart its rule, or a rail or path would begin anew in each frame.
    if (found == camera.zone.raw) return;
    camera.zone.raw = found;
    camera.flags |= CameraFlag::ZoneChanged | CameraFlag::Reset | CameraFlag::Publish;
    if (!found) {
        camera.mode = CameraMode::Chase;
        return;
    }
    ZoneRecord record{};
    // The head comes first because its rule tells how many bytes of words follow; words that the
    // rule doesn't use stay 0.
    std::memcpy(&record.head, PsxSpace_ToHost(found), sizeof record.head);
    std::memcpy(record.words, static_cast<const u8*>(PsxSpace_ToHost(found)) + sizeof record.head, std::size_t(bytesOf(record.head)));
    enter(camera, *level, record);
}

// Needs a driver. The rules that aim at the kart return true; after the others the caller drops
// the exact pose. A mode without a case leaves `out` unchanged.
bool CameraZone_Place(RaceCamera& camera, CameraView& out) {
    const Driver& driver = *camera.driver;
    switch (camera.mode) {
    case CameraMode::Pose: out.position = camera.fixed.position, out.angles = camera.fixed.angles; break;
    case CameraMode::Watch:
    case CameraMode::WatchFar:
        out.position = camera.fixed.position;
        aimAt(camera, driver, out);
        return true;
    case CameraMode::Overhead: placeOverhead(camera, driver, out); break;
    case CameraMode::Behind:
    case CameraMode::BehindLoose: {
        CameraPlace place;
        Camera_PlaceBehindKart(camera, driver, place, out.position, out.angles);
        break;
    }
    case CameraMode::Path:
    case CameraMode::PathWatch: placeOnPath(camera, driver, out); return true;
    case CameraMode::Orbit: placeOnOrbit(camera, driver, out); return true;
    case CameraMode::Rail: placeOnRail(camera, driver, out); return true;
    case CameraMode::Driver:
    case CameraMode::DriverLevel: placeAtDriver(driver, camera.mode == CameraMode::DriverLevel, out); break;
    default: break;
    }
    return false;
}
