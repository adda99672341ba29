// The picture beside a list of tracks or racers: one at a time, of whatever the player looks at. Ask every frame; what has to be fetched comes later.
#pragma once
#include "game/engine/formats/icon_format.h"
#include "tracks/registry/racer_store.h"
#include "tracks/service/service_jobs.h"

// Null while there is none to show. Nothing is fetched for a row that the player only passes.
const IconEntry* TrackPicture_Get(const std::string& pin);            // of an installed package
const IconEntry* TrackPicture_Get(const CustomDedavRevision& track);  // of the catalogue
const IconEntry* RacerPreview_Request(const NativeRacerCatalogueEntry& racer);
const IconEntry* RacerPreview_Get(const InstalledRacer& racer);

struct TrackMapIcons {  // the second stands below the first
    const IconEntry *first, *second;
};
TrackMapIcons TrackMap_Get(const std::string& pin);  // of an installed package
