// While it lives, AVSZ3 and AVSZ4 give the whole average depth, and mac[0] >> 17 is an instance's entry in the ordering table.
#pragma once
#include "psx/gte/gte.h"

struct AverageDepth {
    const i16 third = gte.zsf3, quarter = gte.zsf4;
    AverageDepth() {
        gte.zsf3 = 4096 / 3;
        gte.zsf4 = 4096 / 4;
    }
    ~AverageDepth() {
        gte.zsf3 = third;
        gte.zsf4 = quarter;
    }
    AverageDepth(const AverageDepth&) = delete;
    AverageDepth& operator=(const AverageDepth&) = delete;
};
