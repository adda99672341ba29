// How long the race on a custom track takes on the player's own clock, from its load to the end.
#pragma once
#include "game/asks/race_clock.h"

void RaceClock_Begin();     // call when the track is chosen
void RaceClock_MarkLine();  // call when the race begins
void RaceClock_Clear();
