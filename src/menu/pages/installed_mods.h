// The installed tracks and racers as the tabs of the page "Mods" ask for them. All work on files is done in the background.
#pragma once
#include "tracks/registry/racer_store.h"
#include "tracks/runtime/track_library.h"
#include "tracks/service/track_catalogue.h"

namespace InstalledMods {
void open();       // with the page
void pump();       // every frame of the page
bool isLoaded();   // both lists
u32 generation();  // changes with either list
const std::vector<InstalledRacer>& racers();
std::vector<RefusedFile> refused();    // what was put there as a track or racer, but is none
std::vector<TrackListEntry> tracks();  // until the first scan has ended only their names, neither `installed` nor `failed`

enum class Presence { None, Older, Same };
Presence presenceOf(const CustomDedavRevision& track, const TrackCatalogue& catalogue);
Presence presenceOf(const NativeRacerCatalogueEntry& racer);
const TrackListEntry* find(const CustomDedavRevision& track);  // exactly this revision
const InstalledRacer* find(const NativeRacerCatalogueEntry& racer);

bool isBuiltin(const TrackListEntry& track);
bool isOff(const TrackListEntry& track);
inline constexpr const char* WhenOff = "Off: not in Arcade or Time Trial";

void openOptions(const TrackListEntry& track);  // the popup
void openOptions(const InstalledRacer& racer);
}  // namespace InstalledMods
