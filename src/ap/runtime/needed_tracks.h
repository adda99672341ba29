// The custom tracks that the seed needs, and whether each can be raced. Their files are checked in the background, and again only when they have changed.
#pragma once
#include "ap/contract/plan_package.h"
#include "tracks/store/managed_package.h"

#include <vector>

struct NeededTrack {
    ManagerState state = ManagerState::Verifying;
    std::string message;  // for the player
    bool hasMainFiles = true, hasRelicFiles = true;
    bool hasFruit = false;  // of its own: enough for a Quenna

    bool operator==(const NeededTrack&) const = default;
    bool isReady() const { return state == ManagerState::Ready; }
    bool isMissing() const { return state == ManagerState::NotInstalled || state == ManagerState::MissingFiles || state == ManagerState::HashMismatch; }
    // The files are here, but no race can be held on them.
    bool isRefused() const { return state == ManagerState::Unsupported || state == ManagerState::GridRefused; }
};
// In the order of the plan's packages; empty without a seed.
const std::vector<NeededTrack>& NeededTracks_Get();
i32 NeededTracks_CountReady();
bool NeededTracks_AreChecked();  // nothing has changed since, and all that are ready can be in seeds for one player
u32 NeededTracks_Generation();   // changes with every answer
bool NeededTracks_IsPublished(i32 package);
void NeededTracks_Check();  // files have come or gone, or the player wants it

// What the check asks for one of a track's two pairs of files. On any thread.
ManagerState NeededTrack_FindFiles(const std::string& assets, const PlanPackage& track, bool forRelicRace, ManagerPackageState& found);
const PinnedFiles& NeededTrack_Pins(const PlanPackage& track, bool forRelicRace);
