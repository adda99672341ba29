// Fetches the catalogue of published tracks.
#pragma once
#include "tracks/service/track_catalogue.h"

struct CatalogueResult {
    TrackCatalogue catalogue;
    std::string message;  // why the track service's list couldn't be fetched or read; empty if that went well
};
// For jobs. If a list can't be fetched, its rows are usually taken from `before`. Throws if the track service fails and no row is left.
CatalogueResult TrackCatalogue_Refresh(const std::string& registryCachePath, const TrackCatalogue& before);
