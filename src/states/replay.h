// Recordings of a whole run, which play again exactly.
#pragma once
#include "core/types.h"
#include "game/asks/recording.h"
#include <string>

int Replay_CheckRecordArgs(int argc, const char* const* argv);  // before the window exists; 0 to go on
int Replay_SetupFromArgs(int argc, char** argv);                // 0 to run the game
bool Replay_IsPlaying();
bool Replay_HasFailed();  // a recorded run could not be written or played to its end

// Quick states that are loaded during a run belong to it.
std::string Replay_NoteLoad();   // one was loaded in this frame: where the recording keeps a copy; empty when nothing is recorded
std::string Replay_NotedLoad();  // the copy for this frame of the run that plays; empty without one
void Replay_Close();             // nothing is recorded or played any more

int ReplayReport_CreateFolder();                             // for all files of a recorded run; 0 when it can't be made
bool Replay_StartReport(bool isDetailed, bool waitsForKey);  // detailed: with a checkpoint every 300 frames
bool Replay_StartPlayback(const std::string& path, bool acceptsOtherBuild);

// The keys F9 and F10 work on a report. False: there is none.
bool ReportRequest_Start();
bool ReportRequest_Stop();
