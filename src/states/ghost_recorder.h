// Writes the first driver's run onto a ghost tape while he races.
#pragma once
#include "core/types.h"

void Ghost_AllocAndBegin();   // takes the tape from the level memory first
void Ghost_BeginRecording();  // stays off without a tape or a driver
void Ghost_Tick(bool force);  // once a frame; force: also outside a race
void Ghost_RecordFrame(bool force);
void Ghost_RecordEvent(i32 reserves, u32 kind, i32 power);  // a turbo of the first driver
void Ghost_EndRecording();                                  // after the tick of the frame in which the race ends
void Ghost_ReleaseHighBlock();                              // gives back what a ghost player took from the high level memory
