// The manifest of a track package: its title and its files. The pin is the SHA-256 of the manifest's canonical text. It identifies the package everywhere, and
// is the name of its folder.
#pragma once
#include "core/types.h"
#include <string>
#include <string_view>
#include <vector>

inline constexpr std::size_t MostManifestBytes = 65536;

struct PackageFile {
    std::string role, path, sha256;  // path within the package, with '/'
    u32 bytes;
};

struct CustomPackageManifest {
    std::string pin, uuid, version, title;
    std::vector<PackageFile> files;  // sorted by role; each role occurs at most once, "lev" and "vrm" always do

    const PackageFile* file(std::string_view role) const;  // null if the package has no file with this role
};

std::string CustomPackage_VersionOf(std::string_view revision);  // turns any revision text into a version that a manifest can have
CustomPackageManifest CustomPackage_ParseManifest(std::string_view text, std::string_view pin);  // throws a Refusal
std::string CustomPackage_PinOf(std::string_view text);                                          // finds the pin of a manifest's text; throws a Refusal
std::string CustomPackage_FormatManifest(const CustomPackageManifest& manifest);                 // without any check; the pin isn't used
std::string CustomPackage_WriteManifestText(const CustomPackageManifest& manifest);              // empty unless the text matches the manifest's own pin
