// Laps and relic times that the author of a track chose. The two files count only for the level and textures that they name.
#pragma once
#include "tracks/race_data.h"
#include "tracks/store/verified_package.h"
#include <optional>

std::optional<TrackRaceData> CustomPackage_GetRelicTargets(const VerifiedPackage& package, std::string* error = nullptr);
i32 CustomPackage_GetRaceLaps(const VerifiedPackage& package, std::string* error = nullptr);  // 0 if the author chose none, and after a failure
