// The distance that a kart has covered on the track.
#pragma once
#include "game/engine/driver.h"

void Kart_UpdateTrackDistance(Driver* driver);  // once a frame
// In a boss race: counts the way of a computer-driven kart, and removes weapons that the kart has left half a lap behind. Does nothing in other races.
// distance: left to the finish line. Null direction: forgets the position.
void Kart_SetDistance(Driver& driver, i32 distance, i32 lapLength, i32 checkpoint, const SVec3* direction);
bool Checkpoint_IsReachable(i32 from, i32 to, i32 steps);  // true: `to` is at most `steps` checkpoints after `from`, side roads included
void Kart_FinalizeRaceStats(Driver* driver);               // once, when the kart's race is over
