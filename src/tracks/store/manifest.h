// The manifest of a track package. Its pin, the SHA-256 of the canonical text, identifies the package.
#pragma once
#include "core/types.h"
#include <string>
#include <string_view>
#include <vector>

inline constexpr std::size_t MostManifestBytes = 65536;

struct PackageFile {
    std::string role, path, sha256;  // role: like "lev"; path: within the package, with '/'
    u32 bytes;
};

struct CustomPackageManifest {
    std::string pin, uuid, version, title;
    std::vector<PackageFile> files;  // sorted by role; no role occurs twice

    const PackageFile* file(std::string_view role) const;  // null if the package has no file with this role
};

std::string CustomPackage_VersionOf(std::string_view revision);                                  // revision: like "v2", which becomes "2.0.0"
CustomPackageManifest CustomPackage_ParseManifest(std::string_view text, std::string_view pin);  // throws if the text is invalid or doesn't match the pin
std::string CustomPackage_PinOf(std::string_view text);  // computes the pin of a manifest's text; throws if the text breaks a rule
// doesn't check the manifest; the text doesn't contain the pin
std::string CustomPackage_FormatManifest(const CustomPackageManifest& manifest);
// the manifest's text; empty if the manifest breaks a rule or doesn't match its own pin
std::string CustomPackage_WriteManifestText(const CustomPackageManifest& manifest);
