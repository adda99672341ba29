// The camera path `LevelHeader::flight`, for the start of races and for scenes.
#pragma once
#include "game/engine/formats/level_format.h"

struct PathPose {
    SVec3 position, angles;
    u16 flags;  // flags of the path's segment; never read
    // precisePosition, preciseAngles: position and angles with fractions, at the `t` given to `Level_GetPathPoint`.
    double precisePosition[3], preciseAngles[3];
};

i32 Level_CountPathPoints();                                  // 0 if the level has no path
bool Level_GetPathPoint(i32 index, double t, PathPose& out);  // t: 0 this point, 1 the segment's next point; false: the path has no point with this index
