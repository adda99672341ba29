// Where the custom tracks of the seed can be had, and the download of those that are missing: one after another, behind the game. What comes is installed
// only when it is exactly what the seed pins.
#pragma once
#include "ap/runtime/needed_tracks.h"

enum class TrackSource { ByHand, Download, AuthorRefuses, WithTheGame };
struct NeededTrackRow {
    i32 package = 0;  // in the plan; -1: Malgrim Vortex, the last row of a seed that goes there
    std::string title, author, version, key;
    u64 bytes = 0;  // of all that is missing; 0 when the track is ready
    NeededTrack check;
    TrackSource source = TrackSource::ByHand;
    i32 serviceTrackId = 0;  // 0: not at the track service
};
const std::vector<NeededTrackRow>& SeedTracks_Rows();  // in the plan's order; kept until something changes
i32 SeedTracks_CountReady();

struct SeedDownloadPlan {
    enum Kind { AllReady, Busy, None, Refused, Downloadable } kind = AllReady;
    i32 count = 0;
    u64 bytes = 0;
    std::string text;  // for the player, when nothing can be downloaded
};
SeedDownloadPlan SeedTracks_Plan();

bool SeedTracks_StartInstall();  // of all that the plan has; false when it could not begin
bool SeedTracks_IsInstalling();
const std::string& SeedTracks_InstallText();  // how far it is, how it ended, or why it did not begin

std::string DownloadSize_Text(u64 bytes);  // "1.1 MB"
