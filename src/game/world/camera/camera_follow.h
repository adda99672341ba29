// The chase camera: behind the kart, further away the faster it drives, and never in the ground.
#pragma once
#include "game/engine/view/race_camera.h"

struct CollQuery;

struct ChaseEntry {
    i16 nearDistance, farDistance, lowSpeed, highSpeed;  // the distance grows between the two speeds
    u8 rise, fall;                                       // weights of 256 by which the speed is followed
    i16 pitchScale, pitchWeight;                         // of the roll; how slowly slopes are followed
    i16 targetHeight, cameraHeight;                      // over the kart
};
static_assert(sizeof(ChaseEntry) == 18);

const ChaseEntry& Camera_ChaseEntry(const RaceCamera& camera);  // by players and the player's choice
void Camera_FollowDriver(RaceCamera& camera, const Driver& driver, CameraView& out, CollQuery& query, const ChaseEntry& entry);
void Camera_ShowWholeView(CameraView& out);  // which a rescue narrows
