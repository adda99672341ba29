// The warp ball, which races along the track, usually to the leading kart.
#pragma once
#include "game/engine/driver.h"
#include "game/engine/formats/level_format.h"

// false in battles, in crystal challenges and without a path of checkpoints
bool WarpBall_CanRun();
void WarpBall_Launch(Driver& driver);
void WarpBall_Update(Thread* thread);
// Doesn't return if a thread's update calls this function.
void WarpBall_End(Thread* thread);

// Where the path forks, the side road counts if the driver is there. Null: the path ends. driver: may be null.
const Checkpoint* WarpBall_NextPoint(const Checkpoint& point, const Driver* driver);
