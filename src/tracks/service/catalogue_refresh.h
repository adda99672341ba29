// Fetches the whole catalogue: the pages of the track service, what the registry knows of each revision, and the repository of tracks.
#pragma once
#include "tracks/service/track_catalogue.h"

struct CatalogueResult {
    TrackCatalogue catalogue;
    std::string message;  // why the track service's part is missing, if there are other rows to show
};
// Only for jobs. Throws if there is nothing to show. If a source doesn't answer, its old rows stay.
CatalogueResult TrackCatalogue_Refresh(const std::string& registryCachePath, const TrackCatalogue& before);
