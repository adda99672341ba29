// Shows whether anything works in the background, for scripts that wait for its end.
#pragma once

// Answered in core/job.cpp
bool Jobs_AreQuiet();  // all jobs have ended or sleep
