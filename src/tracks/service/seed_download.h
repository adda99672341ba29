// Downloads a custom track for a seed, with exactly the files that the seed pins. Only one of these downloads runs at a time.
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
    std::string tracksFolder, folder;                 // full paths: <assets>/tracks, and the track's own folder in it
    i32 trackId = 0, levMediaId = 0, vrmMediaId = 0;  // numbers at the track service; 0: unknown
    std::string address;                              // address of the track's list of downloads; only needed if `trackId` is 0
    std::string version;                              // version of the package; also chooses a file whose number is unknown
    std::string levSha256, vrmSha256;
    u32 levBytes = 0, vrmBytes = 0;  // sizes that the seed demands; 0: any size
    // If `packageUuid` is set, the track is installed as a package, otherwise as two files in the track's own folder.
    std::string packageUuid, title, author, trackKey;
    TrackRaceData race;
};
// False if the request is invalid or the download isn't allowed; the status says why it isn't allowed. While another download runs, nothing starts and the
// status doesn't change, but an allowed request still returns true.
bool TrackDownload_Start(const SeedTrackDownload& download);

struct MissingTrack {
    std::string title, folder;
    u32 levBytes, vrmBytes;
    bool hasDownload;  // true: the track service has the files
    ConsentDecision consent;
};
struct MissingTracks {
    std::vector<std::size_t> downloadable;  // the tracks that can be downloaded, as indexes of the list that `TrackDownload_ExplainRefusal` was given
    u64 bytes = 0;
    std::string refusal;  // text for the player if nothing can be downloaded: the reason
};
MissingTracks TrackDownload_ExplainRefusal(const std::vector<MissingTrack>& tracks);
