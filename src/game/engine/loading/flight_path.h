// The path through a level on which the camera flies before a race.
#pragma once
#include "game/engine/formats/level_format.h"

struct PathPose {
    SVec3 position, angles;
    u16 flags;  // flags of the path's segment
    // Exact position and angles at `t`, for the precise drawing modes.
    double precisePosition[3], preciseAngles[3];
};

i32 Level_CountPathPoints();                                  // 0 if the level has no path
bool Level_GetPathPoint(i32 index, double t, PathPose& out);  // t: 0 this point, 1 the next point of the segment
