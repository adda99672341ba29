// Relic times, set-up and YAML of the tracks in the program's own list.
#pragma once
#include "tracks/race_data.h"
#include "tracks/runtime/track_list.h"
#include "tracks/store/managed_package.h"
#include <optional>

extern std::vector<PackageRecord> g_managedPackages;  // the program's own list of tracks; empty at present

// Selects the track for the functions below. False: the track isn't installed, or isn't in `g_managedPackages`.
bool TrackManager_IsManaged(const TrackListEntry& track);
bool TrackManager_IsReady();
bool TrackManager_HasRelicRace();

// These two functions return their result as a text for the player.
std::string TrackManager_FinishSetup();
std::string TrackManager_ExportYaml(bool toFile);  // true: saves a file; false: copies to the clipboard

std::optional<TrackRaceData> TrackManager_RelicTimes();
// none: removes the times; false: failed
bool TrackManager_SetRelicTimes(const std::optional<TrackRaceData>& times);
