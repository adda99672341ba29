// Finds an installed track and its music.
#pragma once
#include "tracks/store/manifest.h"
#include <optional>

struct TrackQuery {
    std::string version, uuid;  // empty: any; version: as the track's author wrote it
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
// Music in a package's manifest comes before music that was added later. A text in `failure` means: there is matching music, but the music or its package is
// damaged.
std::optional<InstalledMusic> PackageStore_FindVerifiedMusic(const std::string& assets, const TrackQuery& query, bool requireUuid,
                                                             std::string* failure = nullptr);
