// Draws maps of a level: a small one for the race display, and a large one for people who work on tracks.
#pragma once
#include "track.h"

struct MapView {  // the square part of the world that a map shows
    double minX, minZ, size;
};
MapView Map_View(const Track& track);
Picture Map_Small(const Track& track);
Picture Map_Large(const LevelPlan& plan);  // shows ground, lanes, checkpoints, start places and objects
