// No crash notes are written yet.
#include "core/crash.h"

void CrashReport_FromTerminate(const char*) {}
