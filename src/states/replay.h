// Recordings of a whole run, which play again exactly.
#pragma once
#include "core/types.h"

int Replay_CheckRecordArgs(int argc, const char* const* argv);  // before the window exists; 0 to go on
int Replay_SetupFromArgs(int argc, char** argv);                // 0 to run the game
void Replay_Close();
int ReplayReport_CreateFolder();  // for all files of a recorded run; 0 when it can't be made

struct FrameSnapshot {  // where the game stands; a replay that strays is told by the first field that differs
    i32 vsyncCount, frameCounter, frameCount, levelFrameCount, frameTicks, levelTicks, raceClock, loadingStage, loadStep, levelId;
    u32 menuRngValue, soundRandom, rngState[2], menuRngState[2];
};
static_assert(sizeof(FrameSnapshot) == 64);

int Replay_BeginFrame(const FrameSnapshot& frame);  // not 0: the program shall end
int Replay_StepFrame(const FrameSnapshot& frame);   // at the frame's end, the same
// The keys F9 and F10 work on a report that waits for them.
bool Replay_IsArmed();
void Replay_RequestStart();
bool Replay_RequestStop();  // false: nothing records, or it was asked already
int Replay_IsFps60();       // of the recording that plays; -1 none plays
