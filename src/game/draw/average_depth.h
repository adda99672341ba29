// While an object of this kind lives, AVSZ3 and AVSZ4 give the average depth unscaled, and mac[0] >> 17 is an instance's ordering-table entry.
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
