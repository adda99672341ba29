// Measures with the computer's clock how long a race on a custom track takes, and how long before the race its track was chosen. The log shows both times.
#pragma once
#include "game/asks/race_clock.h"

void RaceClock_Begin();     // call when the track is chosen
void RaceClock_MarkLine();  // call when the track has been loaded for its race
void RaceClock_Clear();
