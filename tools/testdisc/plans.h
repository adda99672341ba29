// The tracks, arenas and hubs of the disc, each in a few lines.
#pragma once
#include "level.h"
#include <span>

std::span<const LevelPlan> Plans_All();
const LevelPlan& Plan_Named(std::string_view name);  // throws if there is no such plan
const LevelPlan& Plan_ForLevel(int levelId);         // arenas and scenes share some plans
extern bool g_measured;                              // true: Plan_ForLevel returns the plain tracks on which tests measure
