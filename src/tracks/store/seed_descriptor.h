// What a seed maker must know about an installed track.
#pragma once
#include "tracks/store/verified_package.h"

struct SeedDescriptor {
    std::string key, revision, json;
    bool hasLaps;  // false: the package has no valid number of laps, and so no relic race
};
// The key is made from the package unless one is given. Throws if there can't be a descriptor.
SeedDescriptor SeedDescriptor_Of(const VerifiedPackage& package, const std::string& key = {});
