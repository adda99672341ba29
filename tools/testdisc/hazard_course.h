// For plans with `hazards`: places the hazards, and adds their paths and delays.
#pragma once
#include "level_objects.h"

std::vector<LevelObject> HazardCourse_Objects(const Track& track);
void HazardCourse_AddPaths(Payload& payload, At<LevelHeader> header, const Track& track);
