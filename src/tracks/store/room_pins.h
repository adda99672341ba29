// Digests of levels that rooms have asked for, so that an update of a track keeps these revisions. For jobs, since the functions wait for the disk.
#pragma once
#include <optional>
#include <set>
#include <string>
#include <vector>

void RoomPins_Add(const std::string& assets, const std::vector<std::string>& levels);
std::optional<std::set<std::string>> RoomPins_Read(const std::string& assets);  // none: unreadable now, so no revision may be removed
