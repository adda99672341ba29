// Files in the folders of packages. A failure throws an exception.
#pragma once
#include "core/digest.h"
#include "tracks/store/manifest.h"
#include <vector>

std::vector<u8> PackageFile_ReadBounded(const std::string& package, std::string_view path, u64 most);  // throws unless the file has 1 to `most` bytes
CustomPackageManifest PackageFile_ReadManifest(const std::string& package, std::string_view pin);
// Throws if the file exists. Creates the file's folder and those above it if they are missing.
void PackageFile_WriteNew(const std::string& package, std::string_view path, Bytes data);
