// Shows whether any job works in the background.
#pragma once

// Answered in core/job.cpp
bool Jobs_AreQuiet();  // true if no job works now: each has ended or is in Job_Sleep
