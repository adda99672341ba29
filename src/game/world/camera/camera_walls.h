// Keeps the camera on the kart's side of a wall, so that the wall doesn't hide the kart.
#pragma once
#include "game/engine/view/race_camera.h"

void CameraWalls_KeepBefore(RaceCamera& camera, LVec3& eye, LVec3& target);  // may move both positions, which are in 256ths of a world unit
