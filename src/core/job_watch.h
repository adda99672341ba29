// Shows whether any job works in the background.
#pragma once

// Answered in core/job.cpp
bool Jobs_AreQuiet();  // a job in `Job_Sleep` counts as quiet
