// Writes down for seed makers, as YAML, what they must know about a track of the track manager.
#pragma once
#include "tracks/race_data.h"
#include "tracks/store/managed_package.h"
#include <optional>

// Empty after a failure, for example if the package isn't ready. With relic times, a track with time crates gets a relic race.
std::string CustomTracksYaml_Build(const PackageRecord& record, const ManagerPackageState& track, const std::optional<TrackRaceData>& relicTimes);
