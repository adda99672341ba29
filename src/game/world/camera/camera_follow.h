// The chase camera behind a kart: further away the faster the kart drives, and kept above the ground.
#pragma once
#include "game/engine/view/race_camera.h"

struct CollQuery;

struct ChaseEntry {
    i16 nearDistance, farDistance, lowSpeed, highSpeed;  // the distance grows from nearDistance at lowSpeed to farDistance at highSpeed
    // How RaceCamera::speedFilter follows the kart's speed. Every 1/30 s the new value is made of rise / 256 of the old value and (256 - rise) / 256 of the
    // kart's speed. While the kart slows down, the second share is (256 - fall) / 256.
    u8 rise, fall;
    // rollShare: how much of the kart's roll the camera takes over; pitchWeight: how slowly the camera follows slopes; both in 256ths
    i16 rollShare, pitchWeight;
    i16 targetHeight, cameraHeight;  // above the kart; cameraHeight is also the least height above the ground
};
static_assert(sizeof(ChaseEntry) == 18);

const ChaseEntry& Camera_ChaseEntry(const RaceCamera& camera);  // depends on the number of players and the player's choice of camera
void Camera_FollowDriver(RaceCamera& camera, const Driver& driver, CameraView& out, CollQuery& query, const ChaseEntry& entry);
void Camera_ShowWholeView(CameraView& out);  // undoes the narrow view of a rescue
