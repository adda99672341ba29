// The part of the level gate for the paths of karts, movers and cameras. Damaged paths become null, with a count of 0.
#pragma once
#include "game/engine/formats/level_data.h"
#include "game/engine/formats/word_roles.h"

#include <string>

void WayGate_Pass(const LevelData& level, WordRoles& roles, std::vector<std::string>& leftOut);  // call after the checkpoints have been checked
