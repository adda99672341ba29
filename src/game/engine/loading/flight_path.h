// The path in a level's file along which the camera flies before a race and in scenes.
#pragma once
#include "game/engine/formats/level_format.h"

struct PathPose {
    SVec3 position, angles;
    u16 flags;  // flags of the path's segment; never read
    // Position and angles at `t`, between this point of the path and the next. `position` and `angles` are always those of this point.
    double precisePosition[3], preciseAngles[3];
};

i32 Level_CountPathPoints();                                  // 0 if the level has no path
bool Level_GetPathPoint(i32 index, double t, PathPose& out);  // t: 0 this point, 1 the segment's next point; false: the path has no point with this index
