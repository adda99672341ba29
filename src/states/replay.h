// Recordings of a whole run, which play again exactly.
#pragma once
#include "core/types.h"
#include "game/asks/recording.h"

int Replay_CheckRecordArgs(int argc, const char* const* argv);  // before the window exists; 0 to go on
int Replay_SetupFromArgs(int argc, char** argv);                // 0 to run the game
void Replay_Close();
int ReplayReport_CreateFolder();  // for all files of a recorded run; 0 when it can't be made

// The keys F9 and F10 work on a report that waits for them.
bool Replay_IsArmed();
void Replay_RequestStart();
bool Replay_RequestStop();  // false: nothing records, or it was asked already
