// Reads and checks a track's descriptor, a JSON text for the solo runtime.
#pragma once
#include "tracks/registry/registry_file.h"
#include <nlohmann/json_fwd.hpp>
#include <optional>
#include <set>

// Empty unless the member lists a level file and its texture file, in this order.
std::optional<TrackFilePair> SoloTracks_ReadLevVrmPins(const nlohmann::json& descriptor, const char* member = "files");
std::string SoloTracks_PinSignature(const std::string& revision, const TrackFilePair& files);

// True: the two files that the descriptor names are on this computer.
bool SoloTracks_IsPinnedPairAvailable(const nlohmann::json& descriptor, const std::string& id, const std::string& revision);
// True: the track has no number of laps yet, and `fileName` fits the descriptor.
bool SoloTracks_IsPackageDescriptor(const nlohmann::json& descriptor, const std::string& fileName);

struct PublicationContext {
    const std::set<std::string>* installed = nullptr;  // `SoloTracks_PinSignature` of each track that the scan found; null: there was no scan
    bool isJustInstalled = false;                      // true: the track may replace an older build
};
// True: the new descriptor may replace the old one.
bool SoloTracks_IsStaleEntry(const nlohmann::json& old, const nlohmann::json& fresh, const std::string& id, const std::string& revision,
                             const PublicationContext& context);
