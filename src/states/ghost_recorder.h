// Writes the first driver's run onto a ghost tape while he races.
#pragma once
#include "core/types.h"
#include "game/asks/records.h"

void Ghost_BeginRecording();  // stays off without a tape or a driver
void Ghost_RecordFrame(bool force);
void Ghost_EndRecording();  // after the tick of the frame in which the race ends
