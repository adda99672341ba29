// For plans with `hazards`: places every kind of hazard on and beside the road, and adds the paths on which hazards move.
#pragma once
#include "level_objects.h"

std::vector<LevelObject> HazardCourse_Objects(const Track& track);
void HazardCourse_AddPaths(Payload& payload, At<LevelHeader> header, const Track& track);
