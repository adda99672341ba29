// Music that was fetched later for an installed package. It's in the package's folder with a small file that describes it, since the manifest doesn't list it.
// Copies of the program that write at the same time wait for each other; readers need no lock.
#pragma once
#include "core/digest.h"
#include <string>
#include <vector>

struct PackageMusic {
    std::vector<u8> archive;  // empty: there is no music, or it is damaged
    std::string sha256;
    i32 mediaId = 0;  // the music's number at the track service
};
// Returns the music that was fetched later. Damaged music counts as missing: `archive` is empty, and the track can still be raced.
PackageMusic PackageMusic_ReadCompanion(const std::string& package, std::string_view pin);
bool PackageMusic_HasCompanion(const std::string& package);  // also true if the music is damaged

std::string PackageMusic_Path(const std::string& packageFolder, const PackageMusic& music);

enum class MusicPublishing { Refused, Published, WasThere };
// Stores music for an installed package. Different music that the package already has is only replaced if its digest is `replacedSha256`.
MusicPublishing PackageStore_PublishRestoredMusic(const std::string& packageFolder, std::string_view pin, Bytes archive, std::string_view sha256, i32 mediaId,
                                                  std::string_view replacedSha256 = {});

enum class MusicPresence { Missing, Present, MediaIdUpdated };
// Checks whether the package has exactly this music, and corrects a wrong `mediaId` in the music's description. If `sha256` is empty, the music must have this
// `mediaId`. `otherSha256` gets the digest of other music found in its place.
MusicPresence PackageStore_EnsureRestoredMusic(const std::string& packageFolder, std::string_view pin, u32 bytes, std::string_view sha256, i32 mediaId,
                                               std::string& otherSha256);
