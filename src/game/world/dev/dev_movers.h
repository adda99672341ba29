// What developers see of movers: platforms, doors and whatever else goes its own way in a level.
#pragma once
#include "core/types.h"

struct Instance;

void Dev_MoverPoses(i32 a, i32 b, const Instance& instance);  // on one frame, to the file of VEK_DEV_MOVER_POSES
