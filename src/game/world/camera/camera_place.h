// A camera that goes with a kart at fixed places of the kart's own frame, and the angles of a camera that looks at something.
#pragma once
#include "game/engine/formats/camera_format.h"
#include "game/engine/view/race_camera.h"

struct CameraPlace {  // world units
    Matrix kart;
    LVec3 eye, way;  // way: from the target to the eye
};
// lastEye is the camera's place in the last frame, and then the new one.
void Camera_PlaceBehindKart(RaceCamera& camera, const Driver& driver, CameraPlace& place, SVec3& lastEye, SVec3& angles);
SVec3 Camera_AnglesAlong(const LVec3& way);  // without roll; any scale below 32768

// The flight around the start of a race. Both lists are in the frame of the start position.
bool Camera_FlyInPose(const FlyInPath& path, i32 total, i32 current, SVec3& position, SVec3& angles);  // false for a damaged path
// The race has not begun and the level has such a flight: the view is set.
bool Camera_FlyIn(CameraView& out);

void Kart_AimRespawnCamera(Thread* thread, Driver* driver);  // DriverSlot::Camera while the kart is carried back
