// The player's own relic targets for a track of the manager.
#pragma once
#include "tracks/race_data.h"
#include "tracks/store/managed_package.h"
#include <optional>

namespace RelicTicks {
inline constexpr i32 Most = 3'456'000;  // an hour, in 960ths of a second
i32 fromCentis(i32 centis);             // hundredths of a second -> 960ths; -1 unless the time is from 0.01 s to 59:59.99
i32 toCentis(i32 ticks);
}  // namespace RelicTicks

bool RelicTimes_AreValid(const TrackRaceData& times);
std::optional<TrackRaceData> RelicTimes_Load(const ManagerPackageState& track);  // none: no valid times; `laps` stays 0
bool RelicTimes_Save(const ManagerPackageState& track, const TrackRaceData& times);
bool RelicTimes_Clear(const ManagerPackageState& track);
