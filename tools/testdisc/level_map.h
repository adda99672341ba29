// Draws maps of a level.
#pragma once
#include "track.h"

struct MapView {  // the square part of the world that a map shows
    double minX, minZ, size;
};
MapView Map_View(const Track& track);
Picture Map_Small(const Track& track);
Picture Map_Large(const LevelPlan& plan);  // shows ground, lanes, checkpoints, start places and most objects
