// Hands a camera's pose to the view with all its fractions, so that the picture doesn't tremble.
#pragma once
#include "game/engine/view/race_camera.h"
#include "psx/gte/precise_camera.h"

// `eye` and `target` are in 256ths of a world unit.
struct CameraPose {
    LVec3 eye, target;
    PreciseGround ground;
    bool onGround;
};

void Camera_ShowPose(const RaceCamera& camera, const Driver& driver, const CameraPose& pose, i16 roll, CameraView& out);
// Call in each frame, before `Camera_ShowPose`: after a change of the mode the camera glides to its new place.
void Camera_GlideFromLastMode(RaceCamera& camera, const Driver& driver, const CameraView& out, CameraPose& pose);
