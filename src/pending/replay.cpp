// Nothing is recorded or played yet.
#include "states/replay.h"
#include "game/asks/recording.h"

// Frames pass by without being stored or compared, and requests to start or stop change nothing.
int Replay_SetupFromArgs(int, char**) { return 0; }
void Replay_Close() {}
int ReplayReport_CreateFolder() { return 0; }
int Replay_BeginFrame(const FrameSnapshot&) { return 0; }
int Replay_StepFrame(const FrameSnapshot&) { return 0; }
// -1 keeps this answer apart from both 0 and 1.
int Replay_IsFps60() { return -1; }
bool Replay_IsArmed() { return false; }
void Replay_RequestStart() {}
bool Replay_RequestStop() { return false; }
