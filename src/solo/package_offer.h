// What an installed package can offer to a solo seed. Verifying a package takes long, so the result is kept until its files or the track registry change.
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

// Visits the installed packages in the order of their pins, or only the one with the given pin. Can run on any thread. Returns false after a failure, or if the
// job is stopped.
bool PackageOffers_Visit(const std::string& assets, const std::string& only, const std::function<void(const std::string& pin, const PackageOffer&)>& visit,
                         std::string& error);
