// The manifest of a track package: what it is called and which files belong to it. The pin is the SHA-256 of its canonical text; a package is
// always asked for by its pin, and its folder is named so.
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
    std::vector<PackageFile> files;  // in the order of their roles, each of which is there once at most; "lev" and "vrm" always are

    const PackageFile* file(std::string_view role) const;  // null when there is none
};

std::string CustomPackage_VersionOf(std::string_view revision);  // people name revisions as they like; a manifest wants three numbers first
CustomPackageManifest CustomPackage_ParseManifest(std::string_view text, std::string_view pin);  // throws a Refusal
std::string CustomPackage_PinOf(std::string_view text);                                          // of a manifest in whatever folder; throws, too
std::string CustomPackage_WriteManifestText(const CustomPackageManifest& manifest);              // empty unless it reads back under the manifest's own pin
