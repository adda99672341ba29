// Adds two ghosts for a track's time trial.
#pragma once
#include "game/engine/formats/level_format.h"
#include "payload.h"
#include "track.h"

void Ghosts_Add(Payload& payload, At<LevelHeader> header, const Track& track);
