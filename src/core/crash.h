// Writes notes about a crash, for bug reports, into vek-ap-crash.txt and vek-ap.log.
#pragma once
#include "core/types.h"

void CrashHandlers_Install();
void CrashReport_Write(const char* what);
void CrashReport_FromTerminate(const char* what);  // the abort that follows writes no second note

struct CrashContext {  // what a crash note says about the game
    i32 levelId = -1;
    u32 frame = 0;
    bool connected = false;
};
extern CrashContext g_crashContext;

void DevCrash_InstallIfFast();  // with VEK_DEV_FAST: faults write crash.txt, for developers. Call at the start of the program
