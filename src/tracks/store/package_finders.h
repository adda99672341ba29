// Which installed package holds a given track, and where its music is.
#pragma once
#include "tracks/store/manifest.h"
#include <optional>

struct TrackQuery {
    std::string version, uuid;  // empty: any version or any UUID fits; version: as the track's author wrote it
    std::string levSha256, vrmSha256;
    u32 levBytes, vrmBytes;
};
bool PackagePin_MatchesQuery(const CustomPackageManifest& manifest, const TrackQuery& query);

struct InstalledTrack {
    std::string levPath, vrmPath, uuid;
};
std::optional<InstalledTrack> PackageStore_FindMatchingPackage(const std::string& assets, const TrackQuery& query);

struct InstalledMusic {
    std::string path, sha256;
    u32 bytes = 0;
};
// Finds music for a track in the installed packages. Music in a package's manifest comes first, before music that was added later. Among equals, a package with
// the wanted UUID comes first. `failure` only gets a text if there is matching music, but all of it is damaged.
std::optional<InstalledMusic> PackageStore_FindVerifiedMusic(const std::string& assets, const TrackQuery& query, bool requireUuid,
                                                             std::string* failure = nullptr);
