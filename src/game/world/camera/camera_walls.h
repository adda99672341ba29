// Keeps walls from hiding a kart: the camera stays on the kart's side of a wall, slides along the wall and looks down from a shorter distance.
#pragma once
#include "game/engine/view/race_camera.h"

void CameraWalls_KeepBefore(RaceCamera& camera, LVec3& eye, LVec3& target);  // may move both positions, which are in 256ths of a world unit
