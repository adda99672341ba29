// What the seed makers of other players must know about the track that the track manager looks after.
#pragma once
#include "tracks/race_data.h"
#include "tracks/store/managed_package.h"
#include <optional>

// Empty when the package is not ready, or when the seed maker could not read a text of it. With times it has a relic race.
std::string CustomTracksYaml_Build(const PackageRecord& record, const ManagerPackageState& track, const std::optional<TrackRaceData>& relicTimes);
