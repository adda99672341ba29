// Some jobs need the list of installed tracks. Before such a job the tracks are scanned and published to the runtime.
#pragma once
#include "solo/solo.h"
#include <vector>

bool StartTrackPublication(std::vector<std::string> arguments, JobKind kind);  // publishes the tracks, then starts the job; false: nothing can start now
bool Solo_IsPreparationPending();
void Preparation_Step();  // call once a frame
void Preparation_Cancel();
