// The number of laps and the relic times in a package, each in its own file. These files count only for the level and textures that they name.
#pragma once
#include "tracks/race_data.h"
#include "tracks/store/verified_package.h"
#include <optional>

std::optional<TrackRaceData> CustomPackage_GetRelicTargets(const VerifiedPackage& package, std::string* error = nullptr);
i32 CustomPackage_GetRaceLaps(const VerifiedPackage& package, std::string* error = nullptr);  // 0 if the package has none, and after a failure
