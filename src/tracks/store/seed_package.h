// Finds the files of a seed's track, installed or at the track service.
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
// Like `SeedPackage_CheckInstalledFiles`, for the folder "prefix-name". `name` comes from the seed, so it is refused if it isn't safe in a path.
ManagerState SeedPackage_ScanNamed(const std::string& assets, const std::string& prefix, const std::string& name, const SeedTrack& track,
                                   ManagerPackageState& status);
// Finds the files of a relic race at the track service. False: no download is known, or `track` can't be used.
bool RelicRace_LocateDownload(const std::string& assets, const SeedTrack& track, DedavProvenance& provenance, ManagerPackageState& status);
