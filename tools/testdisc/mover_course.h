// Adds movers, which are objects that the level's own table moves. The track with hazards has every kind of mover; a pool can have rafts, rams and a crocodile.
#pragma once
#include "level_objects.h"

std::vector<LevelObject> MoverCourse_Objects(const Track& track);
void MoverCourse_AddTable(Payload& payload, At<LevelHeader> header, const Track& track);  // writes no table if nothing moves
