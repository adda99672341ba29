// One of each mover beside the road: what swings, turns, falls and travels by the level's own table.
#pragma once
#include "level_objects.h"

std::vector<LevelObject> MoverCourse_Objects(const Track& track);
void MoverCourse_AddTable(Payload& payload, At<LevelHeader> header, const Track& track);
