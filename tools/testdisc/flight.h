// Adds the camera's flight over a track before a race.
#pragma once
#include "track.h"

void Flight_Add(Payload& payload, At<LevelHeader> header, const Track& track);
