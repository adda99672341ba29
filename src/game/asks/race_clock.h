// Measures races on custom tracks for the log, in real time, pauses included.
#pragma once

// Answered in tracks/runtime/race_clock.cpp
void RaceClock_OnRestart();
void RaceClock_OnFinish();
