// Rooms that this computer plays alone: a runtime beside the program makes and serves them, one job and one room at a time. Everything here belongs to
// the game's thread, and nothing waits but Solo_ShutdownAll.
#pragma once
#include "core/types.h"
#include <string>

void Solo_Pump();         // once a frame
void Solo_ShutdownAll();  // ends the jobs and the server; a server that does not listen is killed after five seconds

// ---- the room that is served
enum class SoloSessionState { Idle, Starting, Connecting, Connected, Failed, Stopping };
SoloSessionState Solo_GetState();
const std::string& Solo_GetStatusText();  // why it failed
const std::string& Solo_GetSessionRoomId();
bool Solo_IsBusy();       // a room is served, or starts or ends
bool Solo_IsJobActive();  // the same without one that ends

// The room is joined as soon as it is served; another one ends first. An empty player is the room's only one. False: it can't be.
bool SoloServe_Start(const std::string& roomId, const std::string& player);
void Solo_StopSession();
const std::string& Solo_GetPassword();
bool Solo_SetPassword(const std::string& password);  // of the rooms served from now on; at most 63 bytes, and not while one is served
bool SoloRoom_Delete(const std::string& roomId);     // false while a saved adventure or a session uses it

// ---- the job beside the game
enum class SoloJobState { None, Running, Done, Failed };
enum class JobKind { None, List, Describe, Generate, ImportRoom, ImportYaml, Tracks, Export };
SoloJobState Solo_GetJobState();
JobKind Solo_GetJobKind();
const std::string& Solo_GetJobStatusText();     // what it does now
const std::string& Solo_GetJobFailureText();    // for the player
const std::string& Solo_GetJobFailureOption();  // the option that is to blame; empty: none
const std::string& Solo_GetLastRoomId();        // made or imported last
const std::string& SoloPublish_LastYamlPath();  // saved last
void SoloJob_Cancel();
void SoloJob_Dismiss();  // its end was seen

// False: nothing can begin now.
bool Solo_RunListCommand();
bool Solo_DescribeOptions(const std::string& yaml);
bool Solo_ImportRoom(const std::string& file);
bool Solo_ImportYaml(const std::string& file);
