// Digests by which a seed names the exact files of its tracks, and the tracks' rulings (decisions about them).
#pragma once
#include "ap/contract/plan_package.h"
#include <functional>
#include <map>
#include <set>

struct LevelPin {
    std::string levSha256, revision;
    bool operator==(const LevelPin&) const = default;
};
// Decisions about tracks, for example how many boosts a track's jumps need. They may have been made with an earlier version of the track's level.
struct TrackRulings {
    i32 version = 0;  // 0: the seed has no rulings
    bool pickupLimits = false;
    std::map<std::string, std::vector<LevelPin>, std::less<>> pins;  // by package id: the levels with which the decisions were made
};
TrackRulings ValidateTrackRulingSources(const Json& sources);

// The levels with which the rulings for this package were made. Null if the package's own level is one of them, or if the package has no rulings.
const std::vector<LevelPin>* LevPins_FindUnmatched(const TrackRulings& rulings, const PlanPackage& package);
// Digest of the level whose rulings apply: the package's own, or if `LevPins_FindUnmatched` returns a list, the first one that `passes` accepts. Empty: none.
std::string LevPins_ChooseBy(const TrackRulings& rulings, const PlanPackage& package, const std::function<bool(std::string_view)>& passes);
// Like `LevPins_ChooseBy` with a `passes` that accepts only the digest `reviewed`.
std::string LevPins_ChooseFixed(const TrackRulings& rulings, const PlanPackage& package, std::string_view reviewed);

// Checks the records of a track's two pinned files (level, then textures), and adds their digests to `digests`. message: refusal if there aren't exactly two
PinnedFiles PackagePins_Check(const Json& files, const char* message, std::set<std::string, std::less<>>& digests);
