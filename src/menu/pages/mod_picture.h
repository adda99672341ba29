// The picture beside a list of tracks or racers.
#pragma once
#include "game/engine/formats/icon_format.h"
#include "tracks/registry/racer_store.h"
#include "tracks/service/service_jobs.h"

// Call these functions in every frame. Null: there is no picture, or none yet.
const IconEntry* TrackPicture_Get(const std::string& pin);            // for an installed package
const IconEntry* TrackPicture_Get(const CustomDedavRevision& track);  // for a track of the catalogue
const IconEntry* RacerPreview_Request(const NativeRacerCatalogueEntry& racer);
const IconEntry* RacerPreview_Get(const InstalledRacer& racer);

struct TrackMapIcons {  // a track map in two parts, `second` drawn below `first`; null: there is no picture of this part
    const IconEntry *first, *second;
};
TrackMapIcons TrackMap_Get(const std::string& pin);  // for an installed package
