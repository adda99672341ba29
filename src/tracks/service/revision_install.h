// Installs a revision that the player picked in the catalogue, and with it the one that the track's relic race needs.
#pragma once
#include "tracks/service/track_catalogue.h"
#include <optional>

struct RevisionInstall {
    CustomDedavRevision revision;
    std::optional<CustomDedavRevision> companion;  // for the relic race
    std::string assets;
};
struct RevisionInstalled {
    std::string pin, notes;  // what went wrong with the companion
};
RevisionInstalled SourceRevision_InstallJob(const RevisionInstall& install);  // in a job; throws when the revision itself can't be had

// The revision of the same track that its relic race is held on; null when it is this one, or when nobody knows.
const CustomDedavRevision* TrackService_FindRelicCompanion(const TrackCatalogue& catalogue, const CustomDedavRevision& revision);
