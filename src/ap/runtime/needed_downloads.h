// Finds out where the seed's custom tracks are available and downloads missing ones, one after another in the background. A download is installed only if it
// is exactly the version that the seed requires.
#pragma once
#include "ap/runtime/needed_tracks.h"

enum class TrackSource { ByHand, Download, AuthorRefuses, WithTheGame };
struct NeededTrackRow {
    i32 package = 0;  // index in ContentPlan::packages; -1: Malgrim Vortex, the last row if the seed uses it
    std::string title, author, version, key;
    u64 bytes = 0;  // size of the missing files; always 0 for Malgrim Vortex
    NeededTrack check;
    TrackSource source = TrackSource::ByHand;
    i32 serviceTrackId = 0;  // the track's number at the track service; 0: unknown
};
// the seed's custom tracks in the plan's order, then Malgrim Vortex if the seed uses it; the next call may change the list
const std::vector<NeededTrackRow>& SeedTracks_Rows();
i32 SeedTracks_CountReady();

struct SeedDownloadPlan {
    enum Kind { AllReady, Busy, None, Refused, Downloadable } kind = AllReady;
    i32 count = 0;
    u64 bytes = 0;
    std::string text;  // for the player: why nothing can be downloaded; empty if something can
};
SeedDownloadPlan SeedTracks_Plan();

bool SeedTracks_StartInstall();  // starts to download all tracks that SeedTracks_Plan counts, in the background; false: nothing was started
bool SeedTracks_IsInstalling();
const std::string& SeedTracks_InstallText();  // text for the player: progress or result of the last installation, or why it didn't start

std::string DownloadSize_Text(u64 bytes);  // for example "1.1 MB"
