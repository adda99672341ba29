// Pictures that the program takes of itself with VEK_DEV_SHOT_DIR.
#pragma once
#include "core/types.h"
#include "tests/support/play_folder.h"

struct ShotArea {  // in parts of the picture
    double left = 0, top = 0, right = 1, bottom = 1;
};

// How far the colours of two frames lie apart: the mean over the area, 0 to 255. Without both pictures it is no number, and every comparison fails.
double Shot_Difference(const PlayFolder& play, int frame, const PlayFolder& otherPlay, int otherFrame, ShotArea area = {});
double Shot_Variety(const PlayFolder& play, int frame, ShotArea area = {});  // mean difference from the area's mean colour

struct SmallShot {
    int width = 0, height = 0;
    std::vector<u32> texels;  // 0xAABBGGRR, the top row first
};
SmallShot Shot_Shrink(const PlayFolder& play, int frame, int times);  // each texel is the mean of so many by so many; without the picture there is none
