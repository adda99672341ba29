// The installed tracks and racers, for the page "Mods".
#pragma once
#include "tracks/registry/racer_store.h"
#include "tracks/runtime/track_library.h"
#include "tracks/service/track_catalogue.h"

namespace InstalledMods {
void open();        // call when the page opens
void checkFiles();  // reads all files again and shows the player the result
void pump();        // call once a frame while the page is open
bool isLoaded();    // true: both lists have been read
u32 generation();   // a number that changes with the lists, so that a tab knows when to show them anew
const std::vector<InstalledRacer>& racers();
std::vector<RefusedFile> refused();    // files in the folders for tracks and racers that the game can't use
std::vector<TrackListEntry> tracks();  // until the first scan ends, the entries lack most details, and neither `installed` nor `failed` is set

enum class Presence { None, Older, Same };
Presence presenceOf(const CustomDedavRevision& track, const TrackCatalogue& catalogue);
Presence presenceOf(const NativeRacerCatalogueEntry& racer);
const TrackListEntry* find(const CustomDedavRevision& track);  // null: not installed, or not read yet
const InstalledRacer* find(const NativeRacerCatalogueEntry& racer);

bool isBuiltin(const TrackListEntry& track);
bool isOff(const TrackListEntry& track);
inline constexpr const char* WhenOff = "Off: not in Arcade or Time Trial";

void openOptions(const TrackListEntry& track);  // opens the popup with actions such as "Turn off" and "Remove"
void openOptions(const InstalledRacer& racer);
}  // namespace InstalledMods
