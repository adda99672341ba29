// The published list of authors' answers: consent.json. Once read it never changes.
#pragma once
#include "tracks/registry/consent.h"
#include <map>
#include <set>

inline constexpr std::size_t MostConsentBytes = 1 << 20;

struct ConsentList {
    // Names that aren't listed are undecided. "No" wins over every other answer for the same name.
    std::map<i32, ConsentDecision> authors;
    std::map<std::string, ConsentDecision, std::less<>> authorNames, tracks;
    std::set<i32> refusedTracks;  // their numbers at the track service
};
std::shared_ptr<const ConsentList> ConsentList_Parse(Bytes text);  // throws

// The answer for one track key; the names are those in its credits. Without a list nothing is allowed.
ConsentDecision ConsentList_Decide(const ConsentList* list, const ConsentQuery& query, const std::vector<std::string>& creditNames);
