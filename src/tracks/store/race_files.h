// The number of laps and the relic times in a package.
#pragma once
#include "tracks/race_data.h"
#include "tracks/store/verified_package.h"
#include <optional>

std::optional<TrackRaceData> CustomPackage_GetRelicTargets(const VerifiedPackage& package, std::string* error = nullptr);
// 1 to 127, although races can have only 7 laps; 0: no valid number
i32 CustomPackage_GetRaceLaps(const VerifiedPackage& package, std::string* error = nullptr);
