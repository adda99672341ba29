// The warp ball, which races along the track to the leading kart.
#pragma once
#include "game/engine/driver.h"
#include "game/engine/formats/level_format.h"

bool WarpBall_CanRun();  // false if this level or mode has no warp balls
void WarpBall_Launch(Driver& driver);
void WarpBall_Update(Thread* thread);
void WarpBall_End(Thread* thread);  // the ball shrinks away; during the ball's own update the function doesn't return

// The next point of the level's path: on the side road if the driver is there, else on the main road. Null where the path ends. driver: may be null.
const Checkpoint* WarpBall_NextPoint(const Checkpoint& point, const Driver* driver);
