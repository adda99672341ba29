// The tracks that can be downloaded, one row for each revision, in the order in which the player reads them. They come from the track service and
// from the repository of tracks.
#pragma once
#include "tracks/service/service_records.h"

struct CustomDedavRevision {
    i32 trackId = 0;  // at the track service; 0: not there
    std::string title, author, version;
    DedavMediaFile lev, vrm;
    DedavMediaFile music, revisionMusic;  // the track's current one, and that of exactly this version
    DedavMediaFile picture;
    u32 modes = 0;  // DedavMode
    bool isCurrent = false;
    TrackRaceData race;       // without laps or targets where nobody tells them
    bool isReviewed = false;  // `race` is that of the registry
    std::string status;       // why it can't be downloaded; empty when it can
    i32 authorId = 0;
    DedavPermission permission = DedavPermission::NotStated;

    std::string packageUuid, folder;  // in the repository. A row of the service has the identifier, too, when the repository has its track
    std::string game;
    bool isFromRepository = false;  // its files and manifest are there, too
    i32 manifestBytes = 0;
    std::string manifestSha256;
};

using TrackCatalogue = std::vector<CustomDedavRevision>;
inline constexpr std::size_t MostCatalogueRows = 1024;

TrackCatalogue TrackCatalogue_ParseService(const nlohmann::json& document);                        // {"data": [tracks]}; throws
void TrackCatalogue_MergeRepositoryIndex(TrackCatalogue& catalogue, const nlohmann::json& index);  // throws, and has changed nothing then
void TrackCatalogue_MergeRepository(TrackCatalogue& catalogue, TrackCatalogue repository);         // the same with rows that are known
// The registry knows the revision: its digests count from now on, and its race data where it has any.
void TrackCatalogue_SetRegistryMatch(CustomDedavRevision& revision, const TrackRaceData& race, const std::string& levSha256, const std::string& vrmSha256);
