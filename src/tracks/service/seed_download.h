// Downloads the custom tracks that a seed needs.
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
    std::string tracksFolder, folder;                 // full paths: <assets>/tracks, and the track's own folder there
    i32 trackId = 0, levMediaId = 0, vrmMediaId = 0;  // numbers at the track service; 0: unknown
    std::string address;                              // the track's list of downloads; needed if `trackId` is 0
    std::string version;                              // version of the package; also chooses a file whose number is unknown
    std::string levSha256, vrmSha256;
    u32 levBytes = 0, vrmBytes = 0;  // 0: any size
    // Without `packageUuid`, the track is installed as two files, not as a package.
    std::string packageUuid, title, author, trackKey;
    TrackRaceData race;
};
// False: the request is invalid or the download isn't allowed. An allowed request also returns true if another download runs, and then starts nothing.
bool TrackDownload_Start(const SeedTrackDownload& download);

struct MissingTrack {
    std::string title, folder;
    u32 levBytes, vrmBytes;
    bool hasDownload;
    ConsentDecision consent;
};
struct MissingTracks {
    std::vector<std::size_t> downloadable;  // the tracks that can be downloaded, as indexes of the list that `TrackDownload_ExplainRefusal` was given
    u64 bytes = 0;
    std::string refusal;  // text for the player if nothing can be downloaded: the reason
};
MissingTracks TrackDownload_ExplainRefusal(const std::vector<MissingTrack>& tracks);
