// Adds movers, objects that the level's own table moves: every kind on the track with hazards, and rafts, rams and a crocodile on a pool.
#pragma once
#include "level_objects.h"

std::vector<LevelObject> MoverCourse_Objects(const Track& track);
void MoverCourse_AddTable(Payload& payload, At<LevelHeader> header, const Track& track);  // writes no table if nothing moves
