// The ball that races along the track to the kart in front.
#pragma once
#include "game/engine/driver.h"
#include "game/engine/formats/level_format.h"

bool WarpBall_CanRun();  // on this level, in this mode
void WarpBall_Launch(Driver& driver);
void WarpBall_Update(Thread* thread);
void WarpBall_End(Thread* thread);  // it shrinks away; does not return from its own update

// The next point of the level's path, on the side road when the driver has taken it. Null where the path ends.
const Checkpoint* WarpBall_NextPoint(const Checkpoint& point, const Driver* driver);
