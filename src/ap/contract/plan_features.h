// Abilities of the program that a seed asks for by name, and what hangs on them.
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
bool Encounter_IsKept(const Json& plan, const Json& encounter);  // as a place where pickups count

std::map<std::string, const Json*> Plan_ReachableEntries(const Json& plan);  // races that pads and encounters lead to, by id
std::set<std::string> KestraTrack_FindTracks(const Json& plan);              // tracks on which the Kestra Mask is raced
bool TrackModes_HasTrophyAndVek(bool vekFirst, const Json& track);           // true only where the challenge comes first
