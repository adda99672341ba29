// Solo rooms, which a runtime beside the program generates and serves.
#pragma once
#include "core/types.h"
#include <string>

void Solo_Pump();         // call once a frame; all functions here are for the game's thread
void Solo_ShutdownAll();  // kills a server that doesn't end within five seconds

enum class SoloSessionState { Idle, Starting, Connecting, Connected, Failed, Stopping };
SoloSessionState Solo_GetState();
const std::string& Solo_GetStatusText();  // why the room could not be served or joined, or why its server has stopped; empty: no failure
const std::string& Solo_GetSessionRoomId();
bool Solo_IsBusy();       // a room is starting, served or ending
bool Solo_IsJobActive();  // like `Solo_IsBusy`, but false while the room's server is ending; not about the job of `Solo_GetJobState`

// player: empty for the only player of the room. False: invalid id, or no runtime; `Solo_GetState` shows later failures.
bool SoloServe_Start(const std::string& roomId, const std::string& player);
void Solo_StopSession();
const std::string& Solo_GetPassword();
bool Solo_SetPassword(const std::string& password);  // for rooms that are served later; false while `Solo_IsBusy`, or if the password is too long
bool SoloRoom_Delete(const std::string& roomId);     // false if the room can't be deleted, for example while a saved adventure or a session uses it

enum class SoloJobState { None, Running, Done, Failed };
enum class JobKind { None, List, Describe, Generate, ImportRoom, ImportYaml, Tracks, Export };
SoloJobState Solo_GetJobState();
JobKind Solo_GetJobKind();
const std::string& Solo_GetJobStatusText();
const std::string& Solo_GetJobFailureText();
const std::string& Solo_GetJobFailureOption();  // name of the option that caused the failure, for `Solo_FindOption`; empty: none
const std::string& Solo_GetLastRoomId();        // the room that was last generated or imported
const std::string& SoloPublish_LastYamlPath();  // path of the YAML file that the last export job has written
void SoloJob_Cancel();
void SoloJob_Dismiss();  // call when the player has seen the job's result; deletes temporary files

// The functions below start a job. False: no job was started.
bool Solo_RunListCommand();
bool Solo_DescribeOptions(const std::string& yaml);
bool Solo_ImportRoom(const std::string& file);
bool Solo_ImportYaml(const std::string& file);
