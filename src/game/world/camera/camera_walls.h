// Keeps walls from hiding a kart. The camera slides along the wall and looks down from nearer by, and never sees what is behind the wall.
#pragma once
#include "game/engine/view/race_camera.h"

void CameraWalls_KeepBefore(RaceCamera& camera, LVec3& eye, LVec3& target);  // positions x 256
