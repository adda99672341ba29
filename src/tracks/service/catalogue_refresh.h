// Fetches the whole catalogue: the pages of the track service, what the registry knows of each revision, and the repository of tracks.
#pragma once
#include "tracks/service/track_catalogue.h"

struct CatalogueResult {
    TrackCatalogue catalogue;
    std::string message;  // what the track service could not tell, when there still is something to show
};
// In a job; throws when there is nothing to show. A source that is silent keeps the rows that it had before.
CatalogueResult TrackCatalogue_Refresh(const std::string& registryCachePath, const TrackCatalogue& before);
