// One of each hazard beside and on the road, with the paths that they take.
#pragma once
#include "level_objects.h"

std::vector<LevelObject> HazardCourse_Objects(const Track& track);
void HazardCourse_AddPaths(Payload& payload, At<LevelHeader> header, const Track& track);
