// Crash notes: what a dying program leaves behind for a bug report, in vek-ap-crash.txt and at the end of vek-ap.log.
#pragma once
#include "core/types.h"

void CrashHandlers_Install();
void CrashReport_Write(const char* what);
void CrashReport_FromTerminate(const char* what);  // writes the note now, so that the abort which follows writes none

struct CrashContext {  // what a crash note says about the game; updated in every frame
    i32 levelId = -1;
    u32 frame = 0;
    bool connected = false;
};
extern CrashContext g_crashContext;

void DevCrash_InstallIfFast();  // with VEK_DEV_FAST: faults write crash.txt, for developers. Call before anything else
