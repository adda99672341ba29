// What a seed says of a custom track, held against the track's files.
#pragma once
#include "tracks/store/managed_package.h"

struct PlanPackage;

struct ClaimRefusal {
    ManagerState state = ManagerState::Ready;  // Unsupported or GridRefused when something is wrong
    std::string message;                       // for the player
};
ClaimRefusal TrackClaims_Check(const PlanPackage& track, const LevelReport& files);
ClaimRefusal TrackClaims_CheckRelicFiles(const PlanPackage& track, const LevelReport& files);  // where the Relic Race has files of its own
