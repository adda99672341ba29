// Shows whether anything works in the background, for developers' scripts that wait until nothing does.
#pragma once

// Answered in core/job.cpp
bool Jobs_AreQuiet();  // all jobs have ended or sleep
