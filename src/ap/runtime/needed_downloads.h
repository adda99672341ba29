// Downloads missing custom tracks of the seed in the background.
#pragma once
#include "ap/runtime/needed_tracks.h"

enum class TrackSource { ByHand, Download, AuthorRefuses, WithTheGame };
struct NeededTrackRow {
    i32 package = 0;  // index in ContentPlan::packages; -1: Malgrim Vortex
    std::string title, author, version, key;
    u64 bytes = 0;  // for a missing track: size of the files to download or to add by hand
    NeededTrack check;
    TrackSource source = TrackSource::ByHand;
    i32 serviceTrackId = 0;  // the track's number at the track service; 0: unknown
};
// the next call may change the returned rows
const std::vector<NeededTrackRow>& SeedTracks_Rows();
i32 SeedTracks_CountReady();

struct SeedDownloadPlan {
    enum Kind { AllReady, Busy, None, Refused, Downloadable } kind = AllReady;
    i32 count = 0;
    u64 bytes = 0;
    std::string text;  // for the player: why nothing can be downloaded
};
SeedDownloadPlan SeedTracks_Plan();

bool SeedTracks_StartInstall();
bool SeedTracks_IsInstalling();
const std::string& SeedTracks_InstallText();  // text for the player about the last installation, for example its progress

std::string DownloadSize_Text(u64 bytes);  // for example "1.1 MB"
