// The chase camera behind a kart: further away the faster the kart drives, and kept above the ground.
#pragma once
#include "game/engine/view/race_camera.h"

struct CollQuery;

struct ChaseEntry {
    i16 nearDistance, farDistance, lowSpeed, highSpeed;  // the distance grows between the two speeds
    u8 rise, fall;  // in 256ths; rise: part of the followed speed that a frame keeps; 256 - fall: part of a slowing kart's speed that a frame adds
    i16 pitchScale, pitchWeight;     // pitchScale: how much the camera rolls with the kart; pitchWeight: how slowly the camera follows slopes
    i16 targetHeight, cameraHeight;  // above the kart
};
static_assert(sizeof(ChaseEntry) == 18);

const ChaseEntry& Camera_ChaseEntry(const RaceCamera& camera);  // depends on the number of players and the player's choice of camera
void Camera_FollowDriver(RaceCamera& camera, const Driver& driver, CameraView& out, CollQuery& query, const ChaseEntry& entry);
void Camera_ShowWholeView(CameraView& out);  // undoes the narrow view of a rescue
