// Some tracks are raced in one revision and have their relic race in another. Seeds get the first, and its descriptor tells the files of the second.
#pragma once
#include "tracks/registry/registry_file.h"
#include <nlohmann/json_fwd.hpp>
#include <set>

std::vector<PinnedTrackRevision> SoloTracks_LoadRelicPairs();  // the program's own first; some may be unusable
bool RelicPair_IsUsable(const PinnedTrackRevision& pair);

enum class RelicRace { None, Added, IsRelicRace, NotAdded };  // IsRelicRace: the track itself is another one's relic race
struct RelicReview {
    RelicRace outcome = RelicRace::None;
    std::string note = {};  // for the log
};
RelicReview SoloTracks_AddRelicFiles(nlohmann::json& descriptor, const std::vector<PinnedTrackRevision>& pairs);

// Names the revision under which the relic race is installed; `preferred` is the one it had before. The note goes on from that of the review.
std::string SoloTracks_ChooseRelicRevision(nlohmann::json& descriptor, const std::set<std::string>& installed, const std::string& preferred);
std::set<std::string> SoloInstalls_RelicHolders(const std::string& assets, const nlohmann::json& descriptor);  // revisions that have its relic race's files

// All of it. `previous` is the descriptor that this one replaces, or null.
nlohmann::json SoloTracks_WithRelicFiles(nlohmann::json descriptor, const nlohmann::json& previous);
bool SoloTracks_IsRelicPairOf(const nlohmann::json& relic, const nlohmann::json& race);
