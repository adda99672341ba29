// Adds two ghosts for a track's time trial.
#pragma once
#include "payload.h"
#include "track.h"

void Ghosts_Add(Payload& payload, const Track& track);
