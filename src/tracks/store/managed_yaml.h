// What seed makers must know about a track, as YAML.
#pragma once
#include "tracks/race_data.h"
#include "tracks/store/managed_package.h"
#include <optional>

// Empty: failure. With relic times, a track with time crates gets a relic race.
std::string CustomTracksYaml_Build(const PackageRecord& record, const ManagerPackageState& track, const std::optional<TrackRaceData>& relicTimes);
