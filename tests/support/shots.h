// Reads and compares the pictures that the program saves with `VEK_DEV_SHOT_DIR`.
#pragma once
#include "core/types.h"
#include "tests/support/play_folder.h"

struct ShotArea {  // a part of a picture; 0 and 1 are the picture's edges
    double left = 0, top = 0, right = 1, bottom = 1;
};

// Mean colour difference, 0 to 255; NaN if the pictures can't be compared, so that neither `<` nor `>` is true.
double Shot_Difference(const PlayFolder& play, int frame, const PlayFolder& otherPlay, int otherFrame, ShotArea area = {});
double Shot_Variety(const PlayFolder& play, int frame, ShotArea area = {});  // mean difference from the area's mean colour; 0: a single colour, or no picture

struct SmallShot {
    int width = 0, height = 0;
    std::vector<u32> texels;  // 0xAABBGGRR; the top row comes first
};
SmallShot Shot_Shrink(const PlayFolder& play, int frame, int times);  // a texel is the mean of `times` x `times` pixels; empty if the picture can't be read
