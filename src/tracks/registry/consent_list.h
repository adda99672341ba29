// The published list of authors who allow or refuse downloads of their tracks.
#pragma once
#include "tracks/registry/consent.h"
#include <map>
#include <set>

inline constexpr std::size_t MostConsentBytes = 1 << 20;

struct ConsentList {
    // Without an entry: undecided. If there are several entries, a refusal wins.
    std::map<i32, ConsentDecision> authors;
    std::map<std::string, ConsentDecision, std::less<>> authorNames, tracks;
    std::set<i32> refusedTracks;  // numbers at the track service
};
std::shared_ptr<const ConsentList> ConsentList_Parse(Bytes text);  // throws if the text can't be used

// The track's own entry counts first, then the answers of its authors and of the track service. list: null while there is none; then nothing is allowed.
// creditNames: names in the track's credits.
ConsentDecision ConsentList_Decide(const ConsentList* list, const ConsentQuery& query, const std::vector<std::string>& creditNames);
