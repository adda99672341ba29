// Laps and relic times that the author of a track chose. The two files hold for the level and textures that they name, and no others.
#pragma once
#include "tracks/store/verified_package.h"
#include <optional>

struct RelicTargets {
    i32 laps, sapphire, gold, platinum;  // times in 960ths of a second
};
std::optional<RelicTargets> CustomPackage_GetRelicTargets(const VerifiedPackage& package, std::string* error = nullptr);
i32 CustomPackage_GetRaceLaps(const VerifiedPackage& package, std::string* error = nullptr);  // 0 after a failure
