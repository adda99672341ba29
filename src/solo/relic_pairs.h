// Tracks whose relic race is in another revision than their other races.
#pragma once
#include "tracks/registry/registry_file.h"
#include <nlohmann/json_fwd.hpp>
#include <set>

// Ignore entries for which `RelicPair_IsUsable` is false.
std::vector<PinnedTrackRevision> SoloTracks_LoadRelicPairs();
bool RelicPair_IsUsable(const PinnedTrackRevision& pair);

// IsRelicRace: the track itself is the relic race of another revision; NotAdded: `note` says why
enum class RelicRace { None, Added, IsRelicRace, NotAdded };
struct RelicReview {
    RelicRace outcome = RelicRace::None;
    std::string note = {};  // for the log
};
RelicReview SoloTracks_AddRelicFiles(nlohmann::json& descriptor, const std::vector<PinnedTrackRevision>& pairs);

// Prefers an installed revision. `preferred`: the revision in the previous descriptor, or empty. Returns a text for the log.
std::string SoloTracks_ChooseRelicRevision(nlohmann::json& descriptor, const std::set<std::string>& installed, const std::string& preferred);
// installed revisions that contain the files of the descriptor's relic race
std::set<std::string> SoloInstalls_RelicHolders(const std::string& assets, const nlohmann::json& descriptor);

// `previous`: the descriptor that will be replaced, or null.
nlohmann::json SoloTracks_WithRelicFiles(nlohmann::json descriptor, const nlohmann::json& previous);
bool SoloTracks_IsRelicPairOf(const nlohmann::json& relic, const nlohmann::json& race);
