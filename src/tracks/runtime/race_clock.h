// Measures how long a race on a custom track takes, for the log.
#pragma once
#include "game/asks/race_clock.h"

void RaceClock_Begin();     // call when the track is chosen
void RaceClock_MarkLine();  // call when the track has been loaded for its race
void RaceClock_Clear();
