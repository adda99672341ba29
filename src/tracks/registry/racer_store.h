// The racers that the player has installed.
#pragma once
#include "tracks/refused_file.h"
#include "tracks/registry/racer_package.h"

std::string RacerStore_Folder(const std::string& assets);

struct InstalledRacer : RacerManifest {
    std::string folder, path;  // name and path of the racer's folder
    std::string manifestSha256;
    std::string pathOf(const RacerFile& file) const { return file.bytes ? path + "/" + file.name : ""; }
};
// Returns up to `most` racers, sorted by name. `refused` gets faulty files and folders, and the racers beyond `most`.
std::vector<InstalledRacer> RacerStore_Scan(const std::string& racersFolder, std::size_t most, std::vector<RefusedFile>* refused = nullptr);

struct RacerDownload {
    std::string manifest;  // racer.json as downloaded
    std::vector<u8> model, portrait, voices[2];
};
// A failure is thrown as a sentence for the player. After an interrupted installation, the next scan puts an older copy back unless the new one is in place.
// If `folder` exists but doesn't contain this racer, a number is added to the new folder's name.
void RacerStore_Install(const std::string& racersFolder, const std::string& folder, const RacerDownload& racer);
void RacerStore_Delete(const std::string& racersFolder, const std::string& folder);
