// The warp ball, which races along the track to the leading kart.
#pragma once
#include "game/engine/driver.h"
#include "game/engine/formats/level_format.h"

// false in battles, in crystal challenges and on levels without a path of checkpoints; a kart then fires a missile in place of the ball
bool WarpBall_CanRun();
void WarpBall_Launch(Driver& driver);
void WarpBall_Update(Thread* thread);
// Lets the ball shrink away. If a thread's update calls this function, it doesn't return: the rest of that update is left out.
void WarpBall_End(Thread* thread);

// The point of the level's path that follows `point`. Where the path forks, the side road counts only if the driver is there. Null where the path ends. driver:
// may be null.
const Checkpoint* WarpBall_NextPoint(const Checkpoint& point, const Driver* driver);
