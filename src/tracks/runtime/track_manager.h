// The track manager is for the few tracks in the program's own list: it finishes their set-up, stores the relic times that the player gives them, and writes
// the YAML that seed makers need.
#pragma once
#include "tracks/race_data.h"
#include "tracks/runtime/track_list.h"
#include "tracks/store/managed_package.h"
#include <optional>

extern std::vector<PackageRecord> g_managedPackages;  // tracks that the track manager serves; none at present

// true: the track manager serves this track, and from now on the functions below are about it
bool TrackManager_IsManaged(const TrackListEntry& track);
bool TrackManager_IsReady();
bool TrackManager_HasRelicRace();

// These two functions return their result as a text for the player.
std::string TrackManager_FinishSetup();
std::string TrackManager_ExportYaml(bool toFile);  // true: saves the YAML in <assets>/tracks/; false: copies it to the clipboard

std::optional<TrackRaceData> TrackManager_RelicTimes();
// stores the player's relic times for the track, or removes them if `times` is none; false: failed
bool TrackManager_SetRelicTimes(const std::optional<TrackRaceData>& times);
