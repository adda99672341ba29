// Downloads a custom track for a seed, with exactly the files that the seed pins. One at a time; the download screens show the status.
#pragma once
#include "tracks/race_data.h"
#include "tracks/registry/consent.h"

enum class DownloadState { Ready, Working, Finished, Failed };
struct DownloadStatus {
    DownloadState state = DownloadState::Ready;
    std::string text = "Ready to download from Project Dedav.";
};
DownloadStatus TrackDownload_GetStatus();

struct SeedTrackDownload {
    std::string tracksFolder, folder;                 // <assets>/tracks, and in it the track's own folder
    i32 trackId = 0, levMediaId = 0, vrmMediaId = 0;  // numbers at the track service, if the registry knows them
    std::string address;                              // address of the track's downloads at the service, if there are no numbers
    std::string version;                              // chooses the download if there are no numbers
    std::string levSha256, vrmSha256;
    u32 levBytes = 0, vrmBytes = 0;  // 0: not pinned
    // With a UUID the track becomes a package, otherwise two files in its own folder.
    std::string packageUuid, title, author, trackKey;
    TrackRaceData race;
};
// False if the request is wrong, or if the author doesn't allow the download; only then the status has the reason.
bool TrackDownload_Start(const SeedTrackDownload& download);  // also true while another download runs; then this one isn't started

struct MissingTrack {
    std::string title, folder;
    u32 levBytes, vrmBytes;
    bool hasDownload;  // true: the files can be downloaded somewhere
    ConsentDecision consent;
};
struct MissingTracks {
    std::vector<std::size_t> downloadable;  // indices in the given list
    u64 bytes = 0;
    std::string refusal;  // for the player, if nothing can be downloaded
};
MissingTracks TrackDownload_ExplainRefusal(const std::vector<MissingTrack>& tracks);
