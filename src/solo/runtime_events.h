// Messages of the solo runtime: one JSON object per line.
#pragma once
#include "core/json_bounded.h"
#include "solo/rooms.h"
#include <nlohmann/json.hpp>

enum class SoloEventKind { None, Progress, Result, Error, Ready, Saved, Stopped };

struct SoloEvent {
    SoloEventKind kind = SoloEventKind::None;
    nlohmann::json object;
};
// In bytes. Events longer than LongestShortEvent take too long to read within a frame.
inline constexpr std::size_t LongestEvent = 4 << 20, LongestShortEvent = 16 << 10;
SoloEvent Solo_ParseEvent(std::string_view line, std::size_t longest = LongestEvent);

std::vector<SoloPlayerRecord> SoloJob_ReadPlayers(const nlohmann::json& players);  // empty unless `players` has 1 to 4 entries and all are valid
std::string SoloFailureText(std::string_view kind, std::string_view message);      // turns an error of the runtime into a message for the player
