// A track package in memory, checked against its pin.
#pragma once
#include "tracks/runtime/level_report.h"
#include "tracks/store/manifest.h"
#include <memory>

inline constexpr std::size_t MostSoundArchiveBytes = 1 << 20;

struct VerifiedPackage {
    CustomPackageManifest manifest;
    std::vector<std::vector<u8>> files;  // one for each file of the manifest, in the same order
    std::vector<u8> attachedSound;       // music from outside the package, used if the manifest has no "sca" file
    i32 attachedMediaId = 0;             // number of `attachedSound` at the track service; 0: unknown
    LevelReport report;

    Bytes file(std::string_view role) const;  // empty if the package has no file with this role
    Bytes soundArchive() const;
};

// Jobs and the game share a package, so it must not change.
using PackageHolder = std::shared_ptr<const VerifiedPackage>;

struct PackageInput {
    std::string role;
    std::vector<u8> data;
};
// Takes the complete set of files, in any order. Throws if a check fails.
std::shared_ptr<VerifiedPackage> VerifiedPackage_Build(std::string_view manifest, std::string_view pin, std::vector<PackageInput> inputs);
std::shared_ptr<VerifiedPackage> VerifiedPackage_Build(CustomPackageManifest manifest, std::vector<PackageInput> inputs);
// call before the package is shared; false: music is already attached, or `archive` can't be used
bool VerifiedPackage_AttachSoundArchive(VerifiedPackage& package, std::vector<u8> archive, i32 mediaId = 0);
