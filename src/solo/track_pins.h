// The two files of a track's level as its descriptor names them, and whether they are still there.
#pragma once
#include "tracks/registry/registry_file.h"
#include <nlohmann/json_fwd.hpp>
#include <optional>
#include <set>

// None unless the descriptor lists exactly the level file and its picture memory, in this order.
std::optional<TrackFilePair> SoloTracks_ReadLevVrmPins(const nlohmann::json& descriptor, const char* member = "files");
std::string SoloTracks_PinSignature(const std::string& revision, const TrackFilePair& files);

// In an installed package, or loose in <assets>/tracks/<id>/original, also with "-<revision>" behind the id.
bool SoloTracks_IsPinnedPairAvailable(const nlohmann::json& descriptor, const std::string& id, const std::string& revision);
bool SoloTracks_IsPackageDescriptor(const nlohmann::json& descriptor, const std::string& fileName);  // of an installed package that waits for its laps

struct PublicationContext {                            // what is known of the installed tracks while one of them is published
    const std::set<std::string>* installed = nullptr;  // SoloTracks_PinSignature; null: unknown
    bool isJustInstalled = false;                      // the one that is published
};
// Whether a descriptor that was published earlier may go for this new one of the same id and revision.
bool SoloTracks_IsStaleEntry(const nlohmann::json& old, const nlohmann::json& fresh, const std::string& id, const std::string& revision,
                             const PublicationContext& context);
