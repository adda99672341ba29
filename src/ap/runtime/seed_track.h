// The custom tracks of a seed on their way into a race.
#pragma once
#include "core/types.h"

bool SeedTrack_IsReady(i32 package);  // its files are here and can be raced
i32 SeedTrack_Seat(i32 package,
                   i32 mode);  // TrackMode; puts the track in the place of a level, which is to be loaded next, and answers that. -1: it can't be had
void SeedTrack_Leave();        // the next race is on a track of the game
