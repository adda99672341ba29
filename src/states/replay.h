// Recordings of the whole game, with menus and races.
#pragma once
#include "core/types.h"
#include "game/asks/recording.h"
#include <string>

// for --record: creates the report's folder; call before the log is opened, since the log goes there, too. Not 0: the program has to end
int Replay_CheckRecordArgs(int argc, const char* const* argv);
int Replay_SetupFromArgs(int argc, char** argv);  // 1: the program has to end
bool Replay_IsPlaying();
bool Replay_HasFailed();

// Quick states that are loaded during a run become part of the recording.
std::string Replay_NoteLoad();   // call when a state was loaded in this frame: returns the path for the recording's copy; empty if nothing is recorded
std::string Replay_NotedLoad();  // path of the state that the played run loads in this frame; empty: none
void Replay_Close();             // also returns to the player's own memory cards

int ReplayReport_CreateFolder();  // creates the folder for all files of a recorded run; 0: failed, for example because the log is open already
// isDetailed: adds a checkpoint every 300 frames. waitsForKey: recording begins with F9.
bool Replay_StartReport(bool isDetailed, bool waitsForKey);
bool Replay_StartPlayback(const std::string& path, bool acceptsOtherBuild);

// For the keys F9 and F10. Both return false if there is no report; `ReportRequest_Stop` also if the report is already finished.
bool ReportRequest_Start();
bool ReportRequest_Stop();
