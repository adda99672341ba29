// What swings, turns, falls and travels by the level's own table: one of each mover beside the road of hazards, and what floats on a pool.
#pragma once
#include "level_objects.h"

std::vector<LevelObject> MoverCourse_Objects(const Track& track);
void MoverCourse_AddTable(Payload& payload, At<LevelHeader> header, const Track& track);  // writes none where nothing moves
