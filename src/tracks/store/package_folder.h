// A package folder: its name is the package's pin, and it holds the manifest and all files that the manifest lists. It appears whole, by one rename, and is
// never changed afterwards; only music may be added (package_music.h).
#pragma once
#include "tracks/store/verified_package.h"

PackageHolder PackageFolder_Load(const std::string& folder, std::string_view pin);  // throws a Refusal
PackageHolder PackageFolder_LoadVerified(const std::string& folder, std::string_view pin, std::string* error = nullptr);

enum class Publishing { Failed, Published, WasThere };  // WasThere: the same package was complete already
Publishing PackageStore_PublishVerified(const VerifiedPackage& package, const std::string& storeFolder, std::string* error = nullptr);
