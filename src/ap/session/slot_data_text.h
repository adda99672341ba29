// Finds out which version of the game a room was made for, and explains why a room can't be played.
#pragma once
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <string_view>

std::string Version_Normalize(std::string_view text, std::size_t longest);  // the version in upper case; empty if it is invalid or longer than `longest`
bool SlotData_IsModernWorld(const nlohmann::json& slotData);
// Message for the player about a room that this program can't play. `checksum`: of this game's item and location names, as the room has announced it.
std::string SlotData_MismatchText(const nlohmann::json& slotData, const std::string& checksum);
std::string SlotData_DescribeMetadata(const nlohmann::json& slotData, const std::string& checksum);  // log line with the versions that the room has sent
