// Digests of the levels that rooms have asked for: an update of a track keeps these revisions, even if their room isn't joined now. Call these
// functions only from jobs, because they wait for the disk.
#pragma once
#include <optional>
#include <set>
#include <string>
#include <vector>

void RoomPins_Add(const std::string& assets, const std::vector<std::string>& levels);
std::optional<std::set<std::string>> RoomPins_Read(const std::string& assets);  // none: the file can't be read now, so no revision may be removed
