// Music that was fetched for an installed package later. It lies in the package's folder with a small file of its own, since the package's pin
// does not cover it. Copies of the program that write at once wait for each other; readers need no lock.
#pragma once
#include "core/digest.h"
#include "platform/held_folder.h"
#include <vector>

struct PackageMusic {
    std::vector<u8> archive;  // empty when there is none
    std::string sha256;
    i32 mediaId = 0;  // at the track service
};
// Damaged music is as good as none: the track itself stays whole.
PackageMusic PackageMusic_ReadCompanion(const HeldFolder& package, std::string_view pin, std::string* error = nullptr);
bool PackageMusic_HasCompanion(const HeldFolder& package);  // its content is not looked at

std::string PackageMusic_Path(const std::string& packageFolder, const PackageMusic& music);

enum class MusicPublishing { Refused, Published, WasThere };
// Other music stays unless its digest is given as the one to replace.
MusicPublishing PackageStore_PublishRestoredMusic(const std::string& packageFolder, std::string_view pin, Bytes archive, std::string_view sha256, i32 mediaId,
                                                  std::string_view replacedSha256 = {});

enum class MusicPresence { Missing, Present, MediaIdUpdated };
// Whether exactly this music is there; where nobody tells its digest, the id counts. `otherSha256` gets the digest of other music found in its place.
MusicPresence PackageStore_EnsureRestoredMusic(const std::string& packageFolder, std::string_view pin, u32 bytes, std::string_view sha256, i32 mediaId,
                                               std::string& otherSha256);
