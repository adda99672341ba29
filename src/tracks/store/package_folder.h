// Reads and writes the folders of packages.
#pragma once
#include "tracks/store/verified_package.h"

PackageHolder PackageFolder_Load(const std::string& folder, std::string_view pin);  // throws if the package is missing or damaged
PackageHolder PackageFolder_LoadVerified(const std::string& folder, std::string_view pin, std::string* error = nullptr);

// deletes the folders and files in `store` whose names begin with `start`; removes links without following them
void PackageFolder_Sweep(const std::string& store, std::string_view start);

enum class Publishing { Failed, Published, WasThere };  // WasThere: the store already had the same package, undamaged
Publishing PackageStore_PublishVerified(const VerifiedPackage& package, const std::string& storeFolder, std::string* error = nullptr);
