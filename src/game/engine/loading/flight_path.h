// The path through a level on which cameras fly before a race.
#pragma once
#include "game/engine/formats/level_format.h"

struct PathPose {
    SVec3 position, angles;
    u16 flags;  // of the path's segment
    // Where the camera is between this point and the next one, for the precise modes.
    double precisePosition[3], preciseAngles[3];
};

i32 Level_CountPathPoints();                                  // 0 when the level has no path
bool Level_GetPathPoint(i32 index, double t, PathPose& out);  // t: 0 the point, 1 the next one of the segment
