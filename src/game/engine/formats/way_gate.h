// Checks the paths and places of a level, such as movers, zones, cameras and the map.
#pragma once
#include "game/engine/formats/level_data.h"
#include "game/engine/formats/word_roles.h"

#include <string>

void WayGate_Pass(const LevelData& level, WordRoles& roles, std::vector<std::string>& leftOut);  // call after checking the checkpoints, to which cameras refer
