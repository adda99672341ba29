// The catalogue of published tracks, from the track service and from the publisher's own repository.
#pragma once
#include "tracks/service/service_records.h"

struct CustomDedavRevision {
    i32 trackId = 0;  // number at the track service; 0: none
    std::string title, author, version;
    DedavMediaFile lev, vrm;
    DedavMediaFile music, revisionMusic;  // music: the track's current music; revisionMusic: current music of exactly this version
    DedavMediaFile picture;
    u32 modes = 0;  // bits of DedavMode: races for which the track is made, as its source says
    bool isCurrent = false;
    TrackRaceData race;       // 0 laps or times of 0: unknown
    bool isReviewed = false;  // true: `race` comes from the registry
    std::string status;       // what is wrong with the revision's files at the track service, such as "Missing VRM"; empty if nothing is wrong
    i32 authorId = 0;
    DedavPermission permission = DedavPermission::NotStated;

    std::string packageUuid, folder;  // set for tracks in the repository; the service's rows of the same track get the UUID, too
    std::string game;
    bool isFromRepository = false;
    i32 manifestBytes = 0;
    std::string manifestSha256;
};

using TrackCatalogue = std::vector<CustomDedavRevision>;
inline constexpr std::size_t MostCatalogueRows = 1024;

TrackCatalogue TrackCatalogue_ParseService(const nlohmann::json& document);  // document: {"data": [tracks]}; throws if it is invalid
// index: the repository's index.json; if this throws, `catalogue` is unchanged
void TrackCatalogue_MergeRepositoryIndex(TrackCatalogue& catalogue, const nlohmann::json& index);
// if this throws, `catalogue` is unchanged
void TrackCatalogue_MergeRepository(TrackCatalogue& catalogue, TrackCatalogue repository);
// Race data without relic times doesn't replace a known number of laps.
void TrackCatalogue_SetRegistryMatch(CustomDedavRevision& revision, const TrackRaceData& race, const std::string& levSha256, const std::string& vrmSha256);
