// The tracks that can be downloaded, one row for each revision, in the order in which the player reads them. They come from the track service and
// from the repository of tracks.
#pragma once
#include "tracks/service/service_records.h"

struct CustomDedavRevision {
    i32 trackId = 0;  // at the track service; 0: not there
    std::string title, author, version;
    DedavMediaFile lev, vrm;
    DedavMediaFile music, revisionMusic;  // the track's current music, and that of exactly this version
    DedavMediaFile picture;
    u32 modes = 0;  // DedavMode
    bool isCurrent = false;
    TrackRaceData race;       // without laps or targets if these are unknown
    bool isReviewed = false;  // true: `race` comes from the registry
    std::string status;       // why the revision can't be downloaded; empty if it can
    i32 authorId = 0;
    DedavPermission permission = DedavPermission::NotStated;

    std::string packageUuid, folder;  // in the repository. Rows of the service have the UUID, too, if the repository has the track
    std::string game;
    bool isFromRepository = false;  // true: the repository has the files and the manifest, too
    i32 manifestBytes = 0;
    std::string manifestSha256;
};

using TrackCatalogue = std::vector<CustomDedavRevision>;
inline constexpr std::size_t MostCatalogueRows = 1024;

TrackCatalogue TrackCatalogue_ParseService(const nlohmann::json& document);                        // {"data": [tracks]}; throws
void TrackCatalogue_MergeRepositoryIndex(TrackCatalogue& catalogue, const nlohmann::json& index);  // throws without having changed anything
void TrackCatalogue_MergeRepository(TrackCatalogue& catalogue, TrackCatalogue repository);         // merges rows of the repository that were read earlier
// For a revision that the registry knows: takes the registry's digests, and also its race data, unless that has no relic times and the revision has laps.
void TrackCatalogue_SetRegistryMatch(CustomDedavRevision& revision, const TrackRaceData& race, const std::string& levSha256, const std::string& vrmSha256);
