// Some tracks have their relic race in another revision than their other races. A seed gets the main revision, whose descriptor names the files of the relic
// race, too.
#pragma once
#include "tracks/registry/registry_file.h"
#include <nlohmann/json_fwd.hpp>
#include <set>

// each entry has the files of a main revision and of its relic race; ignore entries for which RelicPair_IsUsable is false
std::vector<PinnedTrackRevision> SoloTracks_LoadRelicPairs();
bool RelicPair_IsUsable(const PinnedTrackRevision& pair);

// None: no relic race in another revision is known; IsRelicRace: the track itself is the relic race of another revision; NotAdded: `note` says why
enum class RelicRace { None, Added, IsRelicRace, NotAdded };
struct RelicReview {
    RelicRace outcome = RelicRace::None;
    std::string note = {};  // for the log: what was added, or why nothing was added; empty if the outcome is None
};
RelicReview SoloTracks_AddRelicFiles(nlohmann::json& descriptor, const std::vector<PinnedTrackRevision>& pairs);

// Sets the relic race's revision in the descriptor, if possible to an installed one; removes it if no valid revision is known. `preferred`: the revision that
// the previous descriptor had, or empty. Returns a text for the log that continues RelicReview::note.
std::string SoloTracks_ChooseRelicRevision(nlohmann::json& descriptor, const std::set<std::string>& installed, const std::string& preferred);
// installed revisions that contain the files of the descriptor's relic race
std::set<std::string> SoloInstalls_RelicHolders(const std::string& assets, const nlohmann::json& descriptor);

// If the track's relic race is in another revision: adds the files and the revision of that race. `previous` is the descriptor that will be replaced, or null.
nlohmann::json SoloTracks_WithRelicFiles(nlohmann::json descriptor, const nlohmann::json& previous);
bool SoloTracks_IsRelicPairOf(const nlohmann::json& relic, const nlohmann::json& race);
