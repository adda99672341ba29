// Checks that the publisher has signed a release.
#pragma once
#include "core/digest.h"
#include "updater/update_files.h"

struct MinisignKey {
    std::array<u8, 8> id;
    std::array<u8, 32> key;
};
struct UpdateManifest {
    std::string version;
    std::array<std::string, UpdatePlatforms> digests;
};

bool UpdateSig_Base64Decode(std::string_view text, std::vector<u8>& bytes);  // false also for text that no encoder writes, for example without padding
bool UpdateSig_DecodePublicKey(std::string_view text, MinisignKey& key);
UpdateResult UpdateSig_VerifyMinisign(const MinisignKey& key, Bytes message, std::string_view signature, std::string* trustedComment = nullptr);
UpdateResult UpdateSig_ParseManifest(std::string_view text, UpdateManifest& manifest);

struct UpdateClaim {  // a downloaded release, and what it is checked against, for example the publisher's key
    std::string_view key, manifest, signature, offeredVersion, runningVersion;
    int platform;
    Bytes archive;
};
UpdateResult UpdateSig_VerifyUpdate(const UpdateClaim& claim);
