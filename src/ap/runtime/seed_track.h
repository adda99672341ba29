// The custom tracks of a seed on their way into a race.
#pragma once
#include "core/types.h"

// Puts the installed package in the place of a level, which is to be loaded next, and answers that level. -1: the package is not installed.
i32 SeedTrack_Seat(i32 package, i32 mode);  // ContentPlan_GetEntryRecord, TrackMode
void SeedTrack_Leave();                     // the next race is on a track of the game
