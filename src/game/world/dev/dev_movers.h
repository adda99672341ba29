// What developers see of movers: platforms, doors and whatever else goes its own way in a level.
#pragma once
#include "core/types.h"

struct Instance;

void Dev_MoverLog(const char* label, i16 a, i32 b, i32 c, const Instance& mover);  // a line of the file that VEK_DEV_MOVER_LOG names
void Dev_MoverPoses(i32 a, i32 b, const Instance& instance);                       // on one frame, to the file of VEK_DEV_MOVER_POSES
bool Dev_MoverInRange(i32 ax, i32 az, i32 bx, i32 bz, i32 radius);                 // or all of them are to be
