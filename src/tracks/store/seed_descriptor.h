// Describes an installed track for seed makers, as JSON.
#pragma once
#include "tracks/store/verified_package.h"

struct SeedDescriptor {
    std::string key, revision, json;
    bool hasLaps;  // false: the package has no valid number of laps, and so no relic race
};
// key: the track key for the description; empty: the package's own. Throws if the track can't be described.
SeedDescriptor SeedDescriptor_Of(const VerifiedPackage& package, const std::string& key = {});
