// Plans of the test disc's tracks, arenas, hubs and scenes.
#pragma once
#include "level.h"
#include <span>

std::span<const LevelPlan> Plans_All();
const LevelPlan& Plan_Named(std::string_view name);  // throws if there is no such plan
const LevelPlan& Plan_ForLevel(int levelId);
extern bool g_measured;  // true: `Plan_ForLevel` returns the tracks on which tests measure how karts drive
