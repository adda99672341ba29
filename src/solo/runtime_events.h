// What the runtime says: one JSON object a line, told apart by its "event". Whatever else it prints is none.
#pragma once
#include "core/json_bounded.h"
#include "solo/rooms.h"
#include <nlohmann/json.hpp>

enum class SoloEventKind { None, Progress, Result, Error, Ready, Saved, Stopped };

struct SoloEvent {
    SoloEventKind kind = SoloEventKind::None;
    nlohmann::json object;
};
SoloEvent Solo_ParseEvent(std::string_view line);

std::vector<SoloPlayerRecord> SoloJob_ReadPlayers(const nlohmann::json& players);  // none when one of them is wrong
std::string SoloFailureText(std::string_view kind, std::string_view message);      // for the player
