// Prepares jobs for which the runtime must know the installed tracks: scans and publishes the tracks, then starts the job.
#pragma once
#include "solo/solo.h"
#include <vector>

// begins to publish the tracks; Preparation_Step then starts the job. false: another job is running, or the runtime is missing; Solo_GetJobState shows any
// other failure
bool StartTrackPublication(std::vector<std::string> arguments, JobKind kind);
bool Solo_IsPreparationPending();
void Preparation_Step();  // call once a frame
void Preparation_Cancel();
