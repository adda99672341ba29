// Some jobs need to know the installed tracks: these are looked through and offered to the runtime first.
#pragma once
#include "solo/solo.h"
#include <vector>

bool StartTrackPublication(std::vector<std::string> arguments, JobKind kind);  // the job with these arguments follows; false: refused
bool Solo_IsPreparationPending();
void Preparation_Step();  // once a frame
void Preparation_Cancel();
