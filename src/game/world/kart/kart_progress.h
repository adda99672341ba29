// A kart's way along the track: its checkpoint, its distance to the finish line, and its time at the end of the race.
#pragma once
#include "game/engine/driver.h"

void Kart_UpdateTrackDistance(Driver* driver);
// Only in a boss race, for computer-driven karts: adds up the distance that the kart has driven, and makes weapons explode that the kart dropped half a lap
// ago. distance: left to the finish line. Null direction: the distance up to the next call isn't counted.
void Kart_SetDistance(Driver& driver, i32 distance, i32 lapLength, i32 checkpoint, const SVec3* direction);
bool Checkpoint_IsReachable(i32 from, i32 to, i32 steps);  // true: `to` is at most `steps` checkpoints after `from`, side roads included
void Kart_FinalizeRaceStats(Driver* driver);               // sets Driver::raceTime at the end of the kart's race; later calls do nothing
