// The lists of tracks and racers that can be downloaded, and the download that runs. All of it goes on behind the game, whichever page is open.
#pragma once
#include "tracks/registry/racer_package.h"
#include "tracks/service/track_catalogue.h"

enum class OfferState { None, Loading, Ready, Failed };
template <class Row> struct Offers {
    OfferState state = OfferState::None;  // Ready also while a newer list is on its way
    std::vector<Row> rows;
    std::string message;  // what could not be had
    u32 generation = 0;   // counts the lists that have come
};
const Offers<CustomDedavRevision>& InstallPump_Tracks();
const Offers<NativeRacerCatalogueEntry>& InstallPump_Racers();
void InstallPump_RefreshTracks();
void InstallPump_RefreshRacers();

// One download at a time. False when another one runs, or its author does not allow it.
bool InstallPump_StartTrack(const CustomDedavRevision& track);
bool InstallPump_StartRacer(const NativeRacerCatalogueEntry& racer);

struct ModDownload {
    std::string id, message;  // of the last one: ModDownload_Id, and how far it is or how it ended
    bool isRunning = false;
};
const ModDownload& InstallPump_Download();
std::string ModDownload_Id(const CustomDedavRevision& track);
std::string ModDownload_Id(const NativeRacerCatalogueEntry& racer);

void InstallPump_Frame();  // once a pass of the main loop
