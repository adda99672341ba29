// Reads which version of this game a room was made for, and writes the messages about a room that this program can't play.
#pragma once
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <string_view>

std::string Version_Normalize(std::string_view text, std::size_t longest);  // upper case; empty if the text is no version or longer than `longest`
bool SlotData_IsModernWorld(const nlohmann::json& slotData);
// Message for the player. `checksum` is that of the room's item and location names for this game.
std::string SlotData_MismatchText(const nlohmann::json& slotData, const std::string& checksum);
std::string SlotData_DescribeMetadata(const nlohmann::json& slotData, const std::string& checksum);  // line for the log
