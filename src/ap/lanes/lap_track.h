// Identifies the track of the current race for recorded laps.
#pragma once
#include "ap/lanes/lap_file.h"

struct GameState;

LapTrack LapTrack_OfRace(const GameState& game);
bool LapTrack_HasIdentity();  // false: a custom track whose uuid is not known; its laps are neither recorded nor used
