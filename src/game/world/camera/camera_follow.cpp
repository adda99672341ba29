#include "game/world/camera/camera_follow.h"
#include "core/ids/game_mode.h"
#include "core/ids/geometry.h"
#include "core/ids/kart.h"
#include "core/ids/object.h"
#include "core/ids/pad.h"
#include "game/asks/traps.h"
#include "game/engine/controller.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"
#include "game/engine/transform.h"
#include "game/world/camera/camera_place.h"
#include "game/world/camera/camera_pose.h"
#include "game/world/camera/camera_walls.h"
#include "game/world/collision/coll.h"
#include "game/world/collision/collision_block.h"
#include "game/world/kart/kart_body.h"
#include "game/world/race/battle_score.h"
#include "psx/gte/precise_camera.h"
#include <cstdlib>

namespace {
using namespace ids;

constexpr ChaseEntry ChaseEntries[4] = {{179, 224, 1024, 5120, 240, 255, 128, 224, 112, 64},   // near; one, three or four views
                                        {307, 332, 1024, 5120, 240, 255, 128, 224, 96, 96},    // near, two views
                                        {224, 288, 1024, 5120, 240, 255, 128, 224, 96, 96},    // far; one, three or four views
                                        {384, 435, 1024, 5120, 240, 255, 128, 224, 96, 160}};  // far, two views
constexpr i32 Backward = 2048;
// MostZoom: how far a turbo moves the camera back at most, in 256ths of a world unit; ZoomIn, ZoomOut: growth and shrinking of this distance per tick
constexpr i32 MostZoom = 0x6000, ZoomIn = 64, ZoomOut = 16;
constexpr i32 WholeView = 4096, RescueView = 2048, RescueViewStep = 16;
constexpr i32 PitchFraction = 8;  // `pitchFilter` and `rollFilter` count in eighths of an angle step
constexpr i32 LiftFraction = 16;  // `groundLift` counts in 16ths of a world unit, positions in 256ths

bool looksBack(const RaceCamera& camera, const Driver& driver) {
    if (driver.kartFlags & KartFlag::ComputerDriven) return false;
    const bool held = !(Game().gameMode & GameMode::StartIntro) && (Pad_Controllers().pads[camera.view & 3].held & PadBit::R2);
    return held || ApTrap_Bends(driver, Trap::ReverseCamera);
}
i32 yawOf(const Driver& driver) { return (driver.headingYaw + driver.yawDelta - driver.wallTurn) & 4095; }
void resetFilters(RaceCamera& camera, const Driver& driver) {
    camera.kartYaw = i16(yawOf(driver));
    camera.speedFilter = i16(std::abs(driver.speed));
    camera.pitchFilter = i16(driver.rotation.x * PitchFraction);
    camera.rollFilter = 0;
    camera.zoom = camera.zoomBudget = 0;
    camera.blendFrames = camera.groundBlendFrames = camera.groundLift = 0;
    camera.wallShift = {};
    camera.aboveKart = camera.eyeAboveKart = 0x7FFF;
}

void followSpeed(RaceCamera& camera, const Driver& driver, const ChaseEntry& entry) {
    const i32 speed = std::abs(driver.speed), before = camera.speedFilter;
    const i32 next = Math_BlendForFrameRate(before, speed, entry.rise, 256 - (speed > before ? entry.rise : entry.fall));
    camera.speedFilter = i16(speed > before ? next : std::max(next, speed));
}
void followTurbo(RaceCamera& camera, const Driver& driver) {
    const i32 ticks = Game().frameTicks;
    if (driver.kartFlags & KartFlag::Turbo) camera.zoomBudget = std::max(camera.zoomBudget, i16(driver.turboSpeed / 16));
    if (camera.zoomBudget > 0) {
        camera.zoomBudget = i16(std::max(camera.zoomBudget - ticks, 0));
        camera.zoom = i16(std::min(camera.zoom + ZoomIn * ticks, MostZoom));
    } else {
        camera.zoom = i16(std::max(camera.zoom - ZoomOut * ticks, 0));
    }
}
void followSlope(RaceCamera& camera, const Driver& driver, const ChaseEntry& entry) {
    const auto follow = [&entry](i16& filter, i16 angle) {
        const i32 wrapped = Angle_Signed(angle);
        filter = i16(Math_BlendForFrameRate(filter, wrapped * PitchFraction, entry.pitchWeight, 256 - entry.pitchWeight));
    };
    follow(camera.pitchFilter, driver.rotation.x);
    follow(camera.rollFilter, driver.rotation.z);
}
SinCos between(i32 angle) {  // angle: 32768 for a full turn
    const i32 whole = angle >> 3, part = angle & (PitchFraction - 1);
    const SinCos a = Math_SinCos(whole), b = Math_SinCos(whole + 1);
    return {a.sine + (b.sine - a.sine) * part / PitchFraction, a.cosine + (b.cosine - a.cosine) * part / PitchFraction};
}

// In eighths of an angle step. At 60 frames a second a kart turns by whole steps, say by 3 and 4 in turn. The mean of two frames turns evenly.
i32 steadyYaw(RaceCamera& camera, const Driver& driver) {
    constexpr i32 Fastest = 128;
    const i32 yaw = yawOf(driver), change = Angle_Signed(yaw - camera.kartYaw);
    camera.kartYaw = i16(yaw);
    return yaw * 8 - (fps60Mode && std::abs(change) < Fastest ? change * 4 : 0);
}

CameraPose placeBehind(RaceCamera& camera, const Driver& driver, const ChaseEntry& entry) {
    const i32 distance =
        Math_InterpolateClamped(camera.speedFilter, entry.lowSpeed, entry.highSpeed, entry.nearDistance, entry.farDistance) * 256 + camera.zoom;
    const i32 yaw = steadyYaw(camera, driver) + (camera.flags & CameraFlag::LookBack ? 0 : 8 * Backward);
    const SinCos slope = between(2 * camera.pitchFilter), turn = between(yaw);
    const i64 flat = i64(distance) * slope.cosine >> 12;
    const LVec3 kart = Kart_ShownPlace(driver);
    CameraPose pose{};
    pose.eye = {kart.x + i32(flat * turn.sine >> 12), kart.y + i32(i64(distance) * slope.sine >> 12) + entry.cameraHeight * 256,
                kart.z + i32(flat * turn.cosine >> 12)};
    pose.target = {kart.x, kart.y + entry.targetHeight * 256, kart.z};
    return pose;
}

CameraPose placeAtSeat(const Driver& driver) {
    constexpr i32 Head = 52 * 256, Ahead = 28 * 256, Sight = 1024 * 256;
    const LVec3 kart = Kart_ShownPlace(driver);
    Matrix body;
    Matrix_FromUpAndYaw(body, driver.upShown, driver.headingYaw - driver.wallTurn);
    const auto from = [&](i32 up, i32 forward) {
        const auto along = [&](int axis) { return i32((i64(body.m[axis][1]) * up + i64(body.m[axis][2]) * forward) >> 12); };
        return LVec3{kart.x + along(0), kart.y + along(1), kart.z + along(2)};
    };
    CameraPose pose{};
    pose.eye = from(Head, Ahead);
    pose.target = from(Head, Sight);
    return pose;
}

// Returns the height in 256ths of a world unit.
i32 groundHeight(RaceCamera& camera, CollQuery& query, CameraPose& pose) {
    const CollQuery coarse = query;
    query.searchFlags = CollSearch::Fine;
    query.target = query.targetCopy;
    query.quadHits = 0;
    CollisionBlock_TestSegment(*camera.ground, query);
    if (!query.quadHits) query = coarse;  // no finer triangle lies below the point, so the coarse hit counts
    const SVec3 &n = query.hitNormal, &at = query.hitVertices[0]->position;
    if (n.y <= 0) return query.hitPoint.y * 256;
    pose.ground = {{double(n.x), double(n.y), double(n.z)}, {double(at.x), double(at.y), double(at.z)}};
    pose.onGround = true;
    return at.y * 256 - i32((i64(n.x) * (pose.eye.x - at.x * 256) + i64(n.z) * (pose.eye.z - at.z * 256)) / n.y);
}
bool givesClearance(const LevelBlock& ground) {
    if (ground.quadFlags & (QuadFlag::Trigger | QuadFlag::Bounce)) return false;
    return ground.terrain != Terrain::Void4 && ground.terrain != Terrain::DeepWater && ground.terrain != Terrain::Water;
}
// Where the ground ends or drops, the camera glides down. Returns how much of the last lift is left, in 256ths of a world unit.
i32 glideDown(RaceCamera& camera) {
    camera.groundBlendFrames = i16(std::max(camera.groundBlendFrames - 1, 0));
    return camera.groundLift * LiftFraction * camera.groundBlendFrames / Camera_BlendFrames();
}

constexpr i32 FastestRise = 8 * 256;  // of the camera over its kart within 1/30 s, in 256ths of a world unit

// lifted: how far `pose.eye` is already above its usual place, in 256ths of a world unit
void stayAboveGround(RaceCamera& camera, const Driver& driver, CollQuery& query, const ChaseEntry& entry, i32 lifted, CameraPose& pose) {
    Coll_StartLineQuery(query, camera, {i16(pose.eye.x >> 8), i16(pose.eye.y >> 8), i16(pose.eye.z >> 8)});
    const i32 clearance = entry.cameraHeight * 256;
    i32 lowest = pose.eye.y - lifted;
    if (camera.groundFound && givesClearance(*camera.ground)) {
        const i32 least = groundHeight(camera, query, pose) + clearance;
        pose.ground.point.y += entry.cameraHeight;
        pose.onGround = pose.onGround && least >= pose.eye.y;
        if (least >= pose.eye.y) {
            camera.groundLift = i16(Math_Clamp((least - pose.eye.y + lifted) / LiftFraction, 0, 0x7FFF));
            camera.groundBlendFrames = i16(Camera_BlendFrames());
            pose.eye.y = least;
        }
        lowest = std::max(lowest, least - clearance / 2);
    }
    // Where the ground suddenly rises, the camera gives up to half of its clearance to rise bit by bit. Otherwise the kart or the landscape would jump on the
    // screen.
    const i32 soft = Kart_ShownPlace(driver).y + camera.eyeAboveKart * LiftFraction + perFrame(FastestRise);
    if (soft < pose.eye.y && lowest < pose.eye.y) pose.eye.y = std::max(soft, lowest), pose.onGround = false;
    if (Game().level && (Game().level->flags & LevelFlag::CameraFloor)) pose.eye.y = std::max(pose.eye.y, clearance);
}

// After a fall the ground stops the camera before the kart. The camera then looks down to the kart bit by bit.
void lookDownSoftly(RaceCamera& camera, const Driver& driver, CameraPose& pose) {
    // In 256ths of a world unit; beyond this the kart would leave the view.
    const i32 most = (Game().playerCount == 2 ? 20 : 32) * 256;
    const i32 above = pose.eye.y - Kart_ShownPlace(driver).y;
    const i32 seen = Math_Clamp(camera.aboveKart * LiftFraction + perFrame(FastestRise), above - most, above);
    camera.aboveKart = i16(Math_Clamp(seen / LiftFraction, -0x7FFF, 0x7FFF));
    camera.eyeAboveKart = i16(Math_Clamp(above / LiftFraction, -0x7FFF, 0x7FFF));
    pose.target.y += above - seen;
}

void setFieldOfView(CameraView& view, i32 share) {
    view.fieldOfView = i16(share);
    view.projectionDistance = view.projectionDistanceCopy * WholeView / share;
}
}  // namespace

void Camera_ShowWholeView(CameraView& out) { setFieldOfView(out, WholeView); }

const ChaseEntry& Camera_ChaseEntry(const RaceCamera& camera) { return ChaseEntries[(camera.farChoice ? 2 : 0) + (Game().playerCount == 2)]; }

void Camera_FollowDriver(RaceCamera& camera, const Driver& driver, CameraView& out, CollQuery& query, const ChaseEntry& entry) {
    if (driver.kartState == KartState::MaskGrabbed) {  // the camera follows neither a kart that the mask rescues nor a kart that is out of the battle
        resetFilters(camera, driver);
        const i32 narrower = Math_StepToward(RescueView, out.fieldOfView ? out.fieldOfView : WholeView, Fps60_Halve(RescueViewStep));
        setFieldOfView(out, Battle_IsOut(driver) ? WholeView : narrower);  // a player who is out of the battle keeps the full view
        PreciseCamera_Clear(camera.view);
        Coll_StartLineQuery(query, camera, out.position);  // updates RaceCamera::ground
        return;
    }
    setFieldOfView(out, WholeView);
    if (Camera_FlyIn(out)) return PreciseCamera_Clear(camera.view);
    if (driver.kartState == KartState::Revving || (camera.flags & CameraFlag::Reset)) resetFilters(camera, driver);
    if (looksBack(camera, driver) != bool(camera.flags & CameraFlag::LookBack)) {
        camera.flags ^= CameraFlag::LookBack;
        camera.speedFilter = i16(std::abs(driver.speed));
    }
    followSpeed(camera, driver, entry);
    followTurbo(camera, driver);
    followSlope(camera, driver, entry);
    const i16 roll = i16(camera.rollFilter / PitchFraction * entry.rollShare >> 8);
    if (ApTrap_Bends(driver, Trap::FirstPerson)) {
        const CameraPose seat = placeAtSeat(driver);
        // updates RaceCamera::ground
        Coll_StartLineQuery(query, camera, {i16(seat.eye.x >> 8), i16(seat.eye.y >> 8), i16(seat.eye.z >> 8)});
        return Camera_ShowPose(camera, driver, seat, roll, out);
    }
    CameraPose pose = placeBehind(camera, driver, entry);
    Camera_GlideFromLastMode(camera, driver, out, pose);
    const i32 lifted = glideDown(camera);  // comes first: behind a kart that jumps, the usual place is inside the ramp
    pose.eye.y += lifted;
    CameraWalls_KeepBefore(camera, pose.eye, pose.target);
    stayAboveGround(camera, driver, query, entry, lifted, pose);
    lookDownSoftly(camera, driver, pose);
    Camera_ShowPose(camera, driver, pose, roll, out);
}
