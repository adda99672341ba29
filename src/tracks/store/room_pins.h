// The levels that rooms have asked for, kept by their digests: an update of a track leaves these revisions alone, whether the room is joined now or not.
// For jobs only.
#pragma once
#include <optional>
#include <set>
#include <string>
#include <vector>

void RoomPins_Add(const std::string& assets, const std::vector<std::string>& levels);
std::optional<std::set<std::string>> RoomPins_Read(const std::string& assets);  // none: nobody can tell now
