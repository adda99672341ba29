// While an `AverageDepth` exists, the GTE commands AVSZ3 and AVSZ4 leave about 4096 times the average depth of the corners in gte.mac[0].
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
