// How far along the track a kart has come.
#pragma once
#include "game/engine/driver.h"

void Kart_UpdateTrackDistance(Driver* driver);  // once a frame
// Keeps the sum for computer-driven karts, and lets the weapons go that they left half a lap behind. A null direction forgets the kart's place.
void Kart_SetDistance(Driver& driver, i32 distance, i32 lapLength, i32 checkpoint, const SVec3* direction);
bool Checkpoint_IsReachable(i32 from, i32 to, i32 steps);  // forwards, side roads included
void Kart_FinalizeRaceStats(Driver* driver);               // once, when its race is over
