// Records the first player's run for a ghost.
#pragma once
#include "core/types.h"
#include "game/asks/records.h"

void Ghost_BeginRecording();  // records nothing if there is no tape or no kart
void Ghost_RecordFrame(bool force);
void Ghost_EndRecording();  // call after `Ghost_Tick` in the frame in which the race ends
