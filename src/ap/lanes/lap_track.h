// Which track the laps of this race belong to.
#pragma once
#include "ap/lanes/lap_file.h"

struct GameState;

LapTrack LapTrack_OfRace(const GameState& game);
bool LapTrack_HasIdentity();  // false for custom tracks without uuid
