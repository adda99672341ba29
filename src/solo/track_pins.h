// Facts about the descriptor of a track: which two level files it names, whether these files are available, and whether a newer descriptor can replace it.
#pragma once
#include "tracks/registry/registry_file.h"
#include <nlohmann/json_fwd.hpp>
#include <optional>
#include <set>

// Digests and sizes of the track's two files, as this member of the descriptor lists them. Empty unless the member lists exactly the level file and its texture
// file, in this order.
std::optional<TrackFilePair> SoloTracks_ReadLevVrmPins(const nlohmann::json& descriptor, const char* member = "files");
std::string SoloTracks_PinSignature(const std::string& revision, const TrackFilePair& files);

// True if the two files that the descriptor names are on this computer: in an installed package, or loose in <assets>/tracks/<id>/original or
// <assets>/tracks/<id>-<revision>/original.
bool SoloTracks_IsPinnedPairAvailable(const nlohmann::json& descriptor, const std::string& id, const std::string& revision);
// True for the descriptor of a track that has no number of laps yet, if `fileName` fits the descriptor's id and revision.
bool SoloTracks_IsPackageDescriptor(const nlohmann::json& descriptor, const std::string& fileName);

struct PublicationContext {                            // for SoloTracks_IsStaleEntry: which tracks are installed
    const std::set<std::string>* installed = nullptr;  // SoloTracks_PinSignature of each track that the scan found; null: there was no scan
    bool isJustInstalled = false;                      // true: the published track was just installed, so its descriptor may replace the one of an older build
};
// True if the new descriptor may replace the old one with the same id and revision, for example because the old one's files are no longer installed.
bool SoloTracks_IsStaleEntry(const nlohmann::json& old, const nlohmann::json& fresh, const std::string& id, const std::string& revision,
                             const PublicationContext& context);
