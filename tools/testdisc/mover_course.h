// Things that swing, turn, fall and travel by the level's own table: one of each mover beside the road of hazards, and things that float on a pool.
#pragma once
#include "level_objects.h"

std::vector<LevelObject> MoverCourse_Objects(const Track& track);
void MoverCourse_AddTable(Payload& payload, At<LevelHeader> header, const Track& track);  // writes no table if nothing moves
