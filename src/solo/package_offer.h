// What an installed package can offer to a solo seed.
#pragma once
#include "solo/publication.h"
#include "tracks/registry/registry_file.h"
#include "tracks/store/package_store.h"
#include <optional>

struct PackageOffer {
    std::string revision = {};
    std::optional<TrackFilePair> files = {};          // empty: the package is damaged
    std::optional<StorePublicationEntry> entry = {};  // empty: the package isn't offered
    std::string problem = {};                         // why the package isn't offered, if the player should know
};
using SharedOffer = std::shared_ptr<const PackageOffer>;

// `only` empty: visits all packages. Can run on any thread. False: a failure, or the job was stopped.
bool PackageOffers_Visit(const std::string& assets, const std::string& only, const std::function<void(const std::string& pin, const PackageOffer&)>& visit,
                         std::string& error);
