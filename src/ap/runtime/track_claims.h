// Compares what a seed claims about a custom track with the track's files.
#pragma once
#include "tracks/store/managed_package.h"

struct PlanPackage;

struct ClaimRefusal {
    ManagerState state = ManagerState::Ready;
    std::string message;  // why the track is refused, for the player; empty: all claims are right
};
ClaimRefusal TrackClaims_Check(const PlanPackage& track, const LevelReport& files);
ClaimRefusal TrackClaims_CheckRelicFiles(const PlanPackage& track, const LevelReport& files);  // for a track whose Relic Race has files of its own
