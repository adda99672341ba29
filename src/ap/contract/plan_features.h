// Answers small questions about a seed's plan, for example whether the plan requires a certain feature.
#pragma once
#include <map>
#include <nlohmann/json_fwd.hpp>
#include <set>
#include <string>
#include <string_view>

using Json = nlohmann::json;

bool Plan_RequiresFeature(const Json& plan, std::string_view name);
bool Plan_RequiresRepeatablePickups(const Json& plan);
bool Plan_RequiresFinalOnlyVenue(const Json& plan);
bool Encounter_IsKept(const Json& plan, const Json& encounter);  // true: this boss race can have checks of crates and fruit

// By id: the entries with races that the plan may list for checks of crates and fruit. These are cups, tracks with a Trophy Race or a VEK Challenge, and bosses
// (see `Encounter_IsKept`).
std::map<std::string, const Json*> Plan_ReachableEntries(const Json& plan);
std::set<std::string> KestraTrack_FindTracks(const Json& plan);     // ids of the tracks that have the files of the custom track Kestra Madness
bool TrackModes_HasTrophyAndVek(bool vekFirst, const Json& track);  // true: the VEK Challenge comes first, and the track has both this race and a Trophy Race
