// The map of a hub with the places of its pads and its garage, read from the disc's files, whichever level is loaded.
#pragma once
#include "core/types.h"
#include <vector>

struct HubPicture {
    struct Mark {
        i32 pad;   // number of the pad; for a garage PadNumber::Garage0 + BossId
        i32 x, y;  // in pixels, from the picture's upper left corner
    };
    i32 width = 0, height = 0;
    std::vector<u32> pixels = {};  // 0xAABBGGRR
    std::vector<Mark> marks = {};
};
const HubPicture* HubPicture_Get(i32 hub);  // hub: index in ids::Hubs. Null if the map can't be read. The picture is valid until HubPicture_Release
void HubPicture_Release();
