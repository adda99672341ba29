// A race on a custom track is timed on the player's own clock, too: pauses count.
#pragma once

// Answered in tracks/runtime/race_clock.cpp
void RaceClock_OnRestart();
void RaceClock_OnFinish();
