// Describes an installed track for seed makers, as JSON.
#pragma once
#include "tracks/store/verified_package.h"

struct SeedDescriptor {
    std::string key, revision, json;
    bool hasLaps;  // false: the package has no number of laps from 1 to 7, so no relic race is offered
};
// key: the track key for the description; empty: the package's own. Throws if the track can't be described.
SeedDescriptor SeedDescriptor_Of(const VerifiedPackage& package, const std::string& key = {});
