// What a seed maker must know about an installed track.
#pragma once
#include "tracks/store/verified_package.h"
#include <optional>

struct SeedDescriptor {
    std::string key, revision, json;
    bool hasLaps;  // else no relic race either
};
SeedDescriptor SeedDescriptor_Of(const VerifiedPackage& package, const std::string& key = {});  // throws why there is none
// The key is derived from the package unless one is given.
std::optional<SeedDescriptor> PackageStore_BuildSeedDescriptor(const std::string& assets, const std::string& pin, const std::string& key = {},
                                                               std::string* error = nullptr);
