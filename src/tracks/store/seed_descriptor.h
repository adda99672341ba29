// Describes an installed track for seed makers, in JSON: its files, its races, and what can be collected there.
#pragma once
#include "tracks/store/verified_package.h"

struct SeedDescriptor {
    std::string key, revision, json;
    bool hasLaps;  // false: the package has no valid number of laps, and so no relic race
};
// key: the track key that the description gets; empty: the package's own key. Throws if the track can't be described, for example because key and version are
// too long.
SeedDescriptor SeedDescriptor_Of(const VerifiedPackage& package, const std::string& key = {});
