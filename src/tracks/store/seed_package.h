// Finds out whether the files of a seed's track are installed, and what the player can do if not.
#pragma once
#include "tracks/registry/track_registry.h"
#include "tracks/store/managed_package.h"

struct SeedTrack {
    std::string key, title, version;
    std::string levSha256, vrmSha256;
    u32 levBytes = 0, vrmBytes = 0;
    bool isRelicRace = false;
};
// Looks in <assets>/tracks/<folder>/original/ and, if that has no LEV and no VRM, in the installed packages.
ManagerState SeedPackage_CheckInstalledFiles(const std::string& assets, const std::string& folder, const SeedTrack& track, ManagerPackageState& status);
// Searches only the installed packages.
bool SeedPackage_FindInstalled(const std::string& assets, const SeedTrack& track, ManagerPackageState& status);
// Like SeedPackage_CheckInstalledFiles, for the folder "prefix-name".
ManagerState SeedPackage_ScanNamed(const std::string& assets, const std::string& prefix, const std::string& name, const SeedTrack& track,
                                   ManagerPackageState& status);
// Finds where the files of a relic race can be downloaded, and sets the folder for them in `status`.
bool RelicRace_LocateDownload(const std::string& assets, const SeedTrack& track, DedavProvenance& provenance, ManagerPackageState& status);
