// The racers that the player has installed: <assets>/racers/<folder>/, each with racer.json and the files that racer.json lists.
#pragma once
#include "tracks/refused_file.h"
#include "tracks/registry/racer_package.h"

std::string RacerStore_Folder(const std::string& assets);

struct InstalledRacer : RacerManifest {
    std::string folder, path;  // name and path of the racer's folder
    std::string manifestSha256;
    std::string pathOf(const RacerFile& file) const { return file.bytes ? path + "/" + file.name : ""; }
};
// Returns up to `most` racers that can race, sorted by name. `refused` gets files and folders with a fault, and the racers beyond `most`, each with the reason
// and a cure.
std::vector<InstalledRacer> RacerStore_Scan(const std::string& racersFolder, std::size_t most, std::vector<RefusedFile>* refused = nullptr);

struct RacerDownload {
    std::string manifest;  // racer.json as downloaded
    std::vector<u8> model, portrait, voices[2];
};
// `RacerStore_Install` checks the files first. If the program ends before the new files are in place, the next scan restores the older copy. Both functions
// throw the sentence for the player.
void RacerStore_Install(const std::string& racersFolder, const std::string& folder, const RacerDownload& racer);
void RacerStore_Delete(const std::string& racersFolder, const std::string& folder);
