// The part of the level gate for paths, flights, movers, zones, cameras, the map and places of scenes. Damaged parts become null; the list of camera zones
// ends before the first damaged one.
#pragma once
#include "game/engine/formats/level_data.h"
#include "game/engine/formats/word_roles.h"

#include <string>

void WayGate_Pass(const LevelData& level, WordRoles& roles, std::vector<std::string>& leftOut);  // call after the checkpoints have been checked
