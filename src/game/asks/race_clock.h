// The second clock of races on custom tracks. It measures real time, so pauses count.
#pragma once

// Answered in tracks/runtime/race_clock.cpp
void RaceClock_OnRestart();
void RaceClock_OnFinish();
