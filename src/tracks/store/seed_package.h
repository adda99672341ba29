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
// Looks only for an installed package with the track's files. False: none was found, and `status` is unchanged.
bool SeedPackage_FindInstalled(const std::string& assets, const SeedTrack& track, ManagerPackageState& status);
// Like SeedPackage_CheckInstalledFiles, for the folder "prefix-name". A `name` that isn't safe in a path is refused, since it comes from the seed.
ManagerState SeedPackage_ScanNamed(const std::string& assets, const std::string& prefix, const std::string& name, const SeedTrack& track,
                                   ManagerPackageState& status);
// Finds out where the track service has the files of a relic race, and sets the track's folder in `status`. False after a failure, for example if no download
// is known.
bool RelicRace_LocateDownload(const std::string& assets, const SeedTrack& track, DedavProvenance& provenance, ManagerPackageState& status);
