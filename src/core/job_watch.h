// Whether something works in the background: for scripts that wait for it.
#pragma once

// Answered in core/job.cpp
bool Jobs_AreQuiet();  // each has ended or sleeps
