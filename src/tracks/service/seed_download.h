// Fetches a custom track that a seed wants, exactly the one that it pins. One at a time; the download screens read how far it is.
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
    i32 trackId = 0, levMediaId = 0, vrmMediaId = 0;  // at the track service, when the registry knows them
    std::string address;                              // else that of the track's downloads there
    std::string version;                              // chooses among them when there are no ids
    std::string levSha256, vrmSha256;
    u32 levBytes = 0, vrmBytes = 0;  // 0: not pinned
    // With an identifier the track becomes a package, else two files in its own folder.
    std::string packageUuid, title, author, trackKey;
    TrackRaceData race;
};
// False when the request makes no sense, or its author does not allow it; then the status tells why.
bool TrackDownload_Start(const SeedTrackDownload& download);  // true also while another one runs

struct MissingTrack {
    std::string title, folder;
    u32 levBytes, vrmBytes;
    bool hasDownload;  // somebody offers the files
    ConsentDecision consent;
};
struct MissingTracks {
    std::vector<std::size_t> downloadable;  // places in the list
    u64 bytes = 0;
    std::string refusal;  // for the player, when nothing can be downloaded
};
MissingTracks TrackDownload_ExplainRefusal(const std::vector<MissingTrack>& tracks);
