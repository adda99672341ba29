// Installs a revision that the player picked in the catalogue, and the revision that the track's relic race needs.
#pragma once
#include "tracks/service/track_catalogue.h"
#include <optional>

struct RevisionInstall {
    CustomDedavRevision revision;
    std::optional<CustomDedavRevision> companion;  // another revision of the track, for its relic race alone
    std::string assets;
};
struct RevisionInstalled {
    std::string pin, notes;  // notes: why the companion wasn't installed; empty if nothing failed
};
RevisionInstalled SourceRevision_InstallJob(const RevisionInstall& install);  // only for jobs; throws if the revision itself fails

// The other revision of the same track that its relic race needs; null if none is known.
const CustomDedavRevision* TrackService_FindRelicCompanion(const TrackCatalogue& catalogue, const CustomDedavRevision& revision);
