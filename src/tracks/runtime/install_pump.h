// The catalogues of tracks and racers, and the download that runs or ran last.
#pragma once
#include "tracks/registry/racer_package.h"
#include "tracks/service/track_catalogue.h"

enum class OfferState { None, Loading, Ready, Failed };
template <class Row> struct Offers {
    OfferState state = OfferState::None;  // also Ready while a newer list is being fetched
    std::vector<Row> rows;
    std::string message;  // why the list, or the track service's part of it, couldn't be fetched or read
    u32 generation = 0;   // grows with every finished fetch, even a failed one
};
const Offers<CustomDedavRevision>& InstallPump_Tracks();
const Offers<NativeRacerCatalogueEntry>& InstallPump_Racers();
void InstallPump_RefreshTracks();
void InstallPump_RefreshRacers();

// False: a download is already running, or this one is impossible or not allowed.
bool InstallPump_StartTrack(const CustomDedavRevision& track);
bool InstallPump_StartRacer(const NativeRacerCatalogueEntry& racer);

struct ModDownload {
    std::string id, message;  // id: `ModDownload_Id` of the last download; message: its progress or result
    bool isRunning = false;
};
const ModDownload& InstallPump_Download();
std::string ModDownload_Id(const CustomDedavRevision& track);
std::string ModDownload_Id(const NativeRacerCatalogueEntry& racer);

void InstallPump_Frame();  // call once in each pass of the main loop
