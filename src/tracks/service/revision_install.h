// Installs a revision from the catalogue.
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
// for jobs; throws if `revision` can't be installed, even if the companion was
RevisionInstalled SourceRevision_InstallJob(const RevisionInstall& install);

// Another revision, which the track's relic race needs; null: none.
const CustomDedavRevision* TrackService_FindRelicCompanion(const TrackCatalogue& catalogue, const CustomDedavRevision& revision);
