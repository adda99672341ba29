// A race on a custom track is timed on the player's own clock, too: pauses count.
#pragma once

void RaceClock_OnRestart();
void RaceClock_OnFinish();
