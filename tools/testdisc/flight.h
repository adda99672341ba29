// Adds the camera's flight over a track before a race: a shot of the far side, and two of the karts on the grid.
#pragma once
#include "track.h"

void Flight_Add(Payload& payload, At<LevelHeader> header, const Track& track);
