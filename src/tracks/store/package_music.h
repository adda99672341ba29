// Music that was fetched later for an installed package.
#pragma once
#include "core/digest.h"
#include <string>
#include <vector>

struct PackageMusic {
    std::vector<u8> archive;  // empty: missing or damaged
    std::string sha256;
    i32 mediaId = 0;  // the music's number at the track service
};
PackageMusic PackageMusic_ReadCompanion(const std::string& package, std::string_view pin);
bool PackageMusic_HasCompanion(const std::string& package);  // also true if the music is damaged

std::string PackageMusic_Path(const std::string& packageFolder, const PackageMusic& music);

enum class MusicPublishing { Refused, Published, WasThere };
// Other undamaged music that was added to the package earlier is replaced only if that music's digest is `replacedSha256`.
MusicPublishing PackageStore_PublishRestoredMusic(const std::string& packageFolder, std::string_view pin, Bytes archive, std::string_view sha256, i32 mediaId,
                                                  std::string_view replacedSha256 = {});

enum class MusicPresence { Missing, Present, MediaIdUpdated };
// Without `sha256`, the music must have this `mediaId`. With `sha256`, a wrong `mediaId` in the description of the wanted music is corrected. otherSha256:
// digest of different music, if there is any.
MusicPresence PackageStore_EnsureRestoredMusic(const std::string& packageFolder, std::string_view pin, u32 bytes, std::string_view sha256, i32 mediaId,
                                               std::string& otherSha256);
