// The map of a hub with its pads and its garage, read from the disc.
#pragma once
#include "core/types.h"
#include <vector>

struct HubPicture {
    struct Mark {
        i32 pad;   // pad number; for a garage PadNumber::Garage0 + BossId
        i32 x, y;  // in pixels, from the picture's upper left corner
    };
    i32 width = 0, height = 0;
    std::vector<u32> pixels = {};  // 0xAABBGGRR
    std::vector<Mark> marks = {};
};
const HubPicture* HubPicture_Get(i32 hub);  // hub: index in ids::Hubs. Null if the map can't be read. The picture is valid until `HubPicture_Release`
void HubPicture_Release();
