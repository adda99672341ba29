// The flight over a track before its race: three shots, the last of them at the grid.
#pragma once
#include "track.h"

void Flight_Add(Payload& payload, At<LevelHeader> header, const Track& track);
