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
// only for jobs; throws if `revision` can't be installed, even if the companion was
RevisionInstalled SourceRevision_InstallJob(const RevisionInstall& install);

// Another revision of the same track, which its relic race needs. Null if there is none, as for most tracks.
const CustomDedavRevision* TrackService_FindRelicCompanion(const TrackCatalogue& catalogue, const CustomDedavRevision& revision);
