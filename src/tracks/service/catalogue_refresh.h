// Fetches the catalogue of tracks that can be downloaded.
#pragma once
#include "tracks/service/track_catalogue.h"

struct CatalogueResult {
    TrackCatalogue catalogue;
    std::string message;  // why the track service's list couldn't be fetched or read; empty if that went well
};
// For jobs. Rows of a list that can't be fetched are taken from `before`. Throws if the track service fails and no row is left.
CatalogueResult TrackCatalogue_Refresh(const std::string& registryCachePath, const TrackCatalogue& before);
