// Recordings of a whole run, which play again exactly.
#pragma once

int Replay_CheckRecordArgs(int argc, const char* const* argv);  // before the window exists; 0 to go on
int Replay_SetupFromArgs(int argc, char** argv);                // 0 to run the game
void Replay_Close();
void Replay_ReleaseMemcardSandbox();
int ReplayReport_CreateFolder();  // for all files of a recorded run; 0 when it can't be made
