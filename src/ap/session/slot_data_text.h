// Which program a room was made for. A player whose program can't play it is told which one can.
#pragma once
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <string_view>

std::string Version_Normalize(std::string_view text, std::size_t longest);  // upper case; empty when it is no version
bool SlotData_IsModernWorld(const nlohmann::json& slotData);
std::string SlotData_MismatchText(const nlohmann::json& slotData, const std::string& checksum);      // for the player; checksum: of this game's names
std::string SlotData_DescribeMetadata(const nlohmann::json& slotData, const std::string& checksum);  // a line for the log
