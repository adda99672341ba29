// Files in the folders of packages. Folders are opened level by level and no link is followed, so that a package can't lead elsewhere. Every failure throws
// its sentence.
#pragma once
#include "core/digest.h"
#include "platform/held_folder.h"
#include "tracks/store/manifest.h"
#include <vector>

HeldFolder PinnedDirectory_Open(const std::string& path);                       // `path` is absolute
HeldFolder PackageDir_Open(const HeldFolder& folder, const std::string& name);  // one level down
std::vector<std::string> PackagePath_SplitRelative(std::string_view path);
std::vector<u8> PackageFile_ReadBounded(const HeldFolder& root, std::string_view path, u64 most);  // 1 to `most` bytes
CustomPackageManifest PackageFile_ReadManifest(const HeldFolder& package, std::string_view pin);
void PackageFile_WriteNew(const HeldFolder& root, std::string_view path, Bytes data);  // also makes the folders; the data is on the disk when this returns
