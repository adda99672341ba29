// Shows whether any job works in the background, for developers' scripts that wait until none does.
#pragma once

// Answered in core/job.cpp
bool Jobs_AreQuiet();  // all jobs have ended or sleep
