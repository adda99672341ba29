// Walls between a kart and the camera behind it: the camera slides along them and looks down from nearer by, and never sees what lies behind.
#pragma once
#include "game/engine/view/race_camera.h"

void CameraWalls_KeepBefore(RaceCamera& camera, LVec3& eye, LVec3& target);  // places x 256
