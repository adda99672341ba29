// Which version of the program a room was made for. A message names the right version to players who have another one.
#pragma once
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <string_view>

std::string Version_Normalize(std::string_view text, std::size_t longest);  // upper case; empty if the text is no version
bool SlotData_IsModernWorld(const nlohmann::json& slotData);
std::string SlotData_MismatchText(const nlohmann::json& slotData, const std::string& checksum);  // message for the player; checksum: that of this game's names
std::string SlotData_DescribeMetadata(const nlohmann::json& slotData, const std::string& checksum);  // line for the log
