// The custom tracks that the seed needs, and whether each can be raced. The files are checked in the background.
#pragma once
#include "ap/contract/plan_package.h"
#include "tracks/store/managed_package.h"

#include <vector>

struct NeededTrack {
    ManagerState state = ManagerState::Verifying;
    std::string message;  // text for the player about the track's files, for example what is wrong with them
    bool hasMainFiles = true, hasRelicFiles = true;
    bool hasFruit = false;  // true: the level file has at least the ten fruit that a Quenna check needs

    bool operator==(const NeededTrack&) const = default;
    bool isReady() const { return state == ManagerState::Ready; }
    bool isMissing() const { return state == ManagerState::NotInstalled || state == ManagerState::MissingFiles || state == ManagerState::HashMismatch; }
    // True if the files were found, but their contents were refused: they can't be raced, or aren't as the seed says.
    bool isRefused() const { return state == ManagerState::Unsupported || state == ManagerState::GridRefused; }
};
// In the order of ContentPlan::packages. Empty without a seed; after joining a room the list may be empty at first.
const std::vector<NeededTrack>& NeededTracks_Get();
i32 NeededTracks_CountReady();
// True: the background check is over, and the ready tracks were published for solo seeds, as far as that worked. False without a seed.
bool NeededTracks_AreChecked();
u32 NeededTracks_Generation();  // changes when the list of `NeededTracks_Get` or the state of a track in it changes
bool NeededTracks_IsPublished(i32 package);
void NeededTracks_Check();       // starts a new check in the background; call when files have changed
u32 NeededTracks_CountChecks();  // number of calls of `NeededTracks_Check`

// If the files are found, `found` gets their paths. Can run on any thread.
ManagerState NeededTrack_FindFiles(const std::string& assets, const PlanPackage& track, bool forRelicRace, ManagerPackageState& found);
const PinnedFiles& NeededTrack_Pins(const PlanPackage& track, bool forRelicRace);
// folder in `assets/tracks`; files that the player adds by hand belong in its subfolder `original`
std::string NeededTrack_Folder(const PlanPackage& track, bool forRelicRace);
