// Records the first driver's run on a ghost tape during a race.
#pragma once
#include "core/types.h"
#include "game/asks/records.h"

void Ghost_BeginRecording();  // records nothing without a tape or a driver
void Ghost_RecordFrame(bool force);
void Ghost_EndRecording();  // call after Ghost_Tick in the frame in which the race ends
