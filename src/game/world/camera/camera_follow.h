// The chase camera behind a kart.
#pragma once
#include "game/engine/view/race_camera.h"

struct CollQuery;

struct ChaseEntry {
    i16 nearDistance, farDistance, lowSpeed, highSpeed;  // the distance grows from nearDistance at lowSpeed to farDistance at highSpeed
    // Every 1/30 s, `RaceCamera::speedFilter` keeps rise / 256 of its value and gains (256 - rise) / 256 of the kart's speed. While the speed is below the
    // filter, the filter gains (256 - fall) / 256 instead, but doesn't fall below the speed.
    u8 rise, fall;
    // rollShare: how much of the kart's roll the camera takes over; pitchWeight: how slowly the camera follows slopes; both in 256ths
    i16 rollShare, pitchWeight;
    i16 targetHeight, cameraHeight;  // above the kart; cameraHeight is usually also the least height above the ground
};
static_assert(sizeof(ChaseEntry) == 18);

const ChaseEntry& Camera_ChaseEntry(const RaceCamera& camera);
void Camera_FollowDriver(RaceCamera& camera, const Driver& driver, CameraView& out, CollQuery& query, const ChaseEntry& entry);
void Camera_ShowWholeView(CameraView& out);  // undoes the zoom of a rescue by the mask
