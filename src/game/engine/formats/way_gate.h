// Of the level gate: what karts, movers and cameras follow. What is damaged becomes null, with its count 0.
#pragma once
#include "game/engine/formats/level_data.h"
#include "game/engine/formats/word_roles.h"

#include <string>

void WayGate_Pass(const LevelData& level, WordRoles& roles, std::vector<std::string>& leftOut);  // after the checkpoints
