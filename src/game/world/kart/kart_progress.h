// A kart's way along the track.
#pragma once
#include "game/engine/driver.h"

void Kart_UpdateTrackDistance(Driver* driver);
// For computer karts in a boss race. distance: what is left of the lap; direction: of the track at the kart, null if unknown.
void Kart_SetDistance(Driver& driver, i32 distance, i32 lapLength, i32 checkpoint, const SVec3* direction);
bool Checkpoint_IsReachable(i32 from, i32 to, i32 steps);  // true: `to` is at most `steps` checkpoints after `from`, side roads included
void Kart_FinalizeRaceStats(Driver* driver);               // sets Driver::raceTime at the end of the kart's race; later calls do nothing
