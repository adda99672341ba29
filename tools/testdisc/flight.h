// Adds the camera's flight over a track before a race: three shots, the last of them at the grid.
#pragma once
#include "track.h"

void Flight_Add(Payload& payload, At<LevelHeader> header, const Track& track);
