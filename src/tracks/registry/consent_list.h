// The published list of authors' answers, consent.json: whether the game may download their tracks. A list that was read never changes.
#pragma once
#include "tracks/registry/consent.h"
#include <map>
#include <set>

inline constexpr std::size_t MostConsentBytes = 1 << 20;

struct ConsentList {
    // Authors and tracks without an entry are undecided. If an author or track has several entries, a refusal wins.
    std::map<i32, ConsentDecision> authors;
    std::map<std::string, ConsentDecision, std::less<>> authorNames, tracks;
    std::set<i32> refusedTracks;  // numbers at the track service of tracks that must not be downloaded, whatever keys they have
};
std::shared_ptr<const ConsentList> ConsentList_Parse(Bytes text);  // throws if the text can't be used

// The answer for one track. Its own entry in the list counts first, then the answers of its authors and of the track service. Without a list nothing is
// allowed. creditNames: names in the track's credits.
ConsentDecision ConsentList_Decide(const ConsentList* list, const ConsentQuery& query, const std::vector<std::string>& creditNames);
