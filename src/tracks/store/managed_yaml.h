// What the seed makers of other players must know about the track that the track manager looks after.
#pragma once
#include "tracks/race_data.h"
#include "tracks/store/managed_package.h"
#include <optional>

// Empty if the package isn't ready, or if the seed maker couldn't read one of its texts. With relic times, a track with time crates gets a relic race.
std::string CustomTracksYaml_Build(const PackageRecord& record, const ManagerPackageState& track, const std::optional<TrackRaceData>& relicTimes);
