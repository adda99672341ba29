// Records how the first player drives in a time trial, on a tape from which a ghost can repeat the run later.
#pragma once
#include "core/types.h"
#include "game/asks/records.h"

void Ghost_BeginRecording();  // starts a new recording; records nothing if there is no memory for the tape, or no kart
void Ghost_RecordFrame(bool force);
void Ghost_EndRecording();  // completes the ghost with its last place and the race time; call after `Ghost_Tick` in the frame in which the race ends
