// What an installed package has to offer to a seed for one. Verifying it takes long, so it is done once while its files stay as they are.
#pragma once
#include "solo/publication.h"
#include "tracks/registry/registry_file.h"
#include "tracks/store/package_store.h"
#include <optional>

struct PackageOffer {
    std::string revision = {};
    std::optional<TrackFilePair> files = {};          // none: it is damaged
    std::optional<StorePublicationEntry> entry = {};  // none: it is not offered
    std::string problem = {};                         // why not, if the player should know
};
using SharedOffer = std::shared_ptr<const PackageOffer>;

// Visits all packages in the order of their pins, or the one with this pin. On any thread; false when it failed or was told to stop.
bool PackageOffers_Visit(const std::string& assets, const std::string& only, const std::function<void(const std::string& pin, const PackageOffer&)>& visit,
                         std::string& error);
