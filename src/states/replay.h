// Recordings of the whole game, not only of a race, which can be played back exactly.
#pragma once
#include "core/types.h"
#include "game/asks/recording.h"
#include <string>

// for --record: creates the report's folder; call before the log is opened, since the log goes there, too. Not 0: the program has to end
int Replay_CheckRecordArgs(int argc, const char* const* argv);
int Replay_SetupFromArgs(int argc, char** argv);  // returns 1 if the program has to end: the options are wrong, or recording or playback can't begin
bool Replay_IsPlaying();
bool Replay_HasFailed();  // a run could not be recorded or played to its end

// Quick states that are loaded during a run become part of the recording.
std::string Replay_NoteLoad();   // call when a state was loaded in this frame: returns the path for the recording's copy; empty if nothing is recorded
std::string Replay_NotedLoad();  // path of the state that was loaded in this frame while the played run was recorded; empty: none
void Replay_Close();             // ends recording and playback; from then on the game uses the player's own memory cards

int ReplayReport_CreateFolder();  // creates the folder for all files of a recorded run; 0: failed, for example because the log is open already
// isDetailed: adds a checkpoint every 300 frames. waitsForKey: the recording only begins when the player presses F9.
bool Replay_StartReport(bool isDetailed, bool waitsForKey);
bool Replay_StartPlayback(const std::string& path, bool acceptsOtherBuild);

// For the keys F9 and F10. Both return false if there is no report; `ReportRequest_Stop` also if the report is already finished.
bool ReportRequest_Start();
bool ReportRequest_Stop();
