// Publishes the installed tracks to the solo runtime before some of the runtime's jobs.
#pragma once
#include "solo/solo.h"
#include <vector>

// Publishes the tracks; `Preparation_Step` then starts the job. False: another job hasn't ended yet, or the runtime is missing. `Solo_GetJobState` shows other
// failures.
bool StartTrackPublication(std::vector<std::string> arguments, JobKind kind);
bool Solo_IsPreparationPending();
void Preparation_Step();  // call once a frame
void Preparation_Cancel();
