// The map of a hub from its files on the disc, whichever level is loaded, with the places of its pads and its garage.
#pragma once
#include "core/types.h"
#include <vector>

struct HubPicture {
    struct Mark {
        i32 pad;   // its PadNumber
        i32 x, y;  // in the picture
    };
    i32 width = 0, height = 0;
    std::vector<u32> pixels = {};  // 0xAABBGGRR
    std::vector<Mark> marks = {};
};
const HubPicture* HubPicture_Get(i32 hub);  // 0 to 4; null when the disc can't tell it. The five are kept until HubPicture_Release
void HubPicture_Release();
