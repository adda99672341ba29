// Adds the camera's flight over a track before a race: three shots, which end at the grid.
#pragma once
#include "track.h"

void Flight_Add(Payload& payload, At<LevelHeader> header, const Track& track);
