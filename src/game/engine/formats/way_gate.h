// The part of the level gate for the level's paths and places, such as movers, zones, cameras and the map. Damaged parts become null; the list of camera zones
// ends before the first damaged one.
#pragma once
#include "game/engine/formats/level_data.h"
#include "game/engine/formats/word_roles.h"

#include <string>

void WayGate_Pass(const LevelData& level, WordRoles& roles, std::vector<std::string>& leftOut);  // call after checking the checkpoints, to which cameras refer
