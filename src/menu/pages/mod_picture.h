// The picture beside a list of tracks or racers, for the entry that the player looks at. Call these functions in every frame; a picture that has to be fetched
// appears later.
#pragma once
#include "game/engine/formats/icon_format.h"
#include "tracks/registry/racer_store.h"
#include "tracks/service/service_jobs.h"

// All these functions return null while there is no picture. Nothing is fetched for a row that the player only passes.
const IconEntry* TrackPicture_Get(const std::string& pin);            // for an installed package
const IconEntry* TrackPicture_Get(const CustomDedavRevision& track);  // for a track of the catalogue
const IconEntry* RacerPreview_Request(const NativeRacerCatalogueEntry& racer);
const IconEntry* RacerPreview_Get(const InstalledRacer& racer);

struct TrackMapIcons {  // a track map in two parts, `second` drawn below `first`; null: the map has no such part
    const IconEntry *first, *second;
};
TrackMapIcons TrackMap_Get(const std::string& pin);  // for an installed package
