// Two runs of three laps for the time trial of each track.
#pragma once
#include "game/engine/formats/level_format.h"
#include "payload.h"
#include "track.h"

void Ghosts_Add(Payload& payload, At<LevelHeader> header, const Track& track);
