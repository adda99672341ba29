// Measures races on custom tracks for the log, in real time with all pauses.
#pragma once

// Answered in tracks/runtime/race_clock.cpp
void RaceClock_OnRestart();
void RaceClock_OnFinish();
