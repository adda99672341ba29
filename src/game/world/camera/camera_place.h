// Poses of cameras: at a fixed position relative to a kart, in the flight before the start, and in front of a kart that the mask puts down.
#pragma once
#include "game/engine/formats/camera_format.h"
#include "game/engine/view/race_camera.h"

struct CameraPlace {  // position of a camera, and matrix of the kart that the camera follows; in world units
    Matrix kart;
    LVec3 eye, way;  // way: from the target to the eye
};
// lastEye: position of the camera in the last frame, replaced by the new position.
void Camera_PlaceBehindKart(RaceCamera& camera, const Driver& driver, CameraPlace& place, SVec3& lastEye, SVec3& angles);
SVec3 Camera_AnglesAlong(const LVec3& way);  // way: from the target to the camera, shorter than 32768

// The flight at the start of a race: finds the camera's pose after `current` of `total` ticks. False: a list of the path is empty, or `total` is 0.
bool Camera_FlyInPose(const FlyInPath& path, i32 total, i32 current, SVec3& position, SVec3& angles);
// False: no flight at this time; `out` stays unchanged.
bool Camera_FlyIn(CameraView& out);

void Kart_AimRespawnCamera(Thread* thread, Driver* driver);  // step for DriverSlot::Camera; shows a kart from the front while the mask puts the kart down
