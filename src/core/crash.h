// Crash notes: what a dying program leaves behind for a bug report.
#pragma once

void CrashReport_FromTerminate(const char* what);  // writes the note now, so that the abort which follows writes none
