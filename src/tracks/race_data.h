// The number of laps on a track, and the times of its relic race.
#pragma once
#include "core/types.h"

struct TrackRaceData {
    i32 laps = 0, sapphire = 0, gold = 0, platinum = 0;  // 0: unknown; the relic times are in 960ths of a second

    bool hasTargets() const { return sapphire > gold && gold > platinum && platinum > 0; }
    bool operator==(const TrackRaceData&) const = default;
};
