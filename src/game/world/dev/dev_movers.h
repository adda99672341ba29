// Writes where the movers of a level are, for developers.
#pragma once
#include "core/types.h"

struct Instance;

// Adds a mover's pose to the file of VEK_DEV_MOVER_POSES, but only in the frame VEK_DEV_MOVER_POSES_FRAME (60 if unset). a: the mover's index, b: its
// MoverKind.
void Dev_MoverPoses(i32 a, i32 b, const Instance& instance);
