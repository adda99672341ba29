// Questions about a seed's plan: which features it requires by name, in which races pickups count, and which tracks have certain files or races.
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
bool Encounter_IsKept(const Json& plan, const Json& encounter);  // whether pickups count in the race of this encounter

// Entries with races in which pickups count, by id: cups, tracks with a Trophy Race or a VEK Challenge, and bosses (see Encounter_IsKept).
std::map<std::string, const Json*> Plan_ReachableEntries(const Json& plan);
std::set<std::string> KestraTrack_FindTracks(const Json& plan);     // ids of the tracks whose files are those of Kestra Madness
bool TrackModes_HasTrophyAndVek(bool vekFirst, const Json& track);  // true: the VEK Challenge comes first, and the track has both this race and a Trophy Race
