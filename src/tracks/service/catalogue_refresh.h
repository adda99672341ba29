// Fetches the whole catalogue: the list of the track service with the race data of the registry, and the list of the repository of tracks.
#pragma once
#include "tracks/service/track_catalogue.h"

struct CatalogueResult {
    TrackCatalogue catalogue;
    std::string message;  // why the track service's list couldn't be fetched or read; empty if that went well
};
// Only for jobs. If one of the two lists can't be fetched, its rows in `before` stay if there is room. Throws if the track service fails and no row is left.
CatalogueResult TrackCatalogue_Refresh(const std::string& registryCachePath, const TrackCatalogue& before);
