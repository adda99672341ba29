// Records of the movers (platforms, doors and other parts of a level that move) for developers.
#pragma once
#include "core/types.h"

struct Instance;

void Dev_MoverPoses(i32 a, i32 b, const Instance& instance);  // writes the poses of one frame to the file of VEK_DEV_MOVER_POSES
