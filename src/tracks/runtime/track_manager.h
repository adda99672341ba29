// The track manager looks after the few tracks that this release knows by a list of its own: it finishes their set-up, keeps relic times for them and
// writes what seed makers need.
#pragma once
#include "tracks/race_data.h"
#include "tracks/runtime/track_list.h"
#include "tracks/store/managed_package.h"
#include <optional>

extern std::vector<PackageRecord> g_managedPackages;  // today's release first

bool TrackManager_IsManaged(const TrackListEntry& track);  // the functions below are about the last track for which this was true
bool TrackManager_IsReady();
bool TrackManager_HasRelicRace();

// The texts that these return are for the player.
std::string TrackManager_FinishSetup();
std::string TrackManager_ExportYaml(bool toFile);  // false: copies it to the clipboard

std::optional<TrackRaceData> TrackManager_RelicTimes();
bool TrackManager_SetRelicTimes(const std::optional<TrackRaceData>& times);  // none: removes the player's times
