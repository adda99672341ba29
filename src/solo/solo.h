// Solo rooms: a runtime beside the program generates and serves them, one job and one room at a time. Call everything from the game's thread.
#pragma once
#include "core/types.h"
#include <string>

void Solo_Pump();         // call once a frame
void Solo_ShutdownAll();  // cancels all jobs and waits until the server has ended; a server that doesn't react is killed after five seconds

// ---- the served room
enum class SoloSessionState { Idle, Starting, Connecting, Connected, Failed, Stopping };
SoloSessionState Solo_GetState();
const std::string& Solo_GetStatusText();  // why the room could not be served or joined, or why its server has stopped; empty: no failure
const std::string& Solo_GetSessionRoomId();
bool Solo_IsBusy();       // a room is starting, served or ending
bool Solo_IsJobActive();  // a room is starting or served; says nothing about the job of Solo_GetJobState

// Serves the room and joins it, after any other served room has ended. player: empty for the only player of the room. False: invalid id, or no runtime;
// Solo_GetState shows any later failure.
bool SoloServe_Start(const std::string& roomId, const std::string& player);
void Solo_StopSession();
const std::string& Solo_GetPassword();
bool Solo_SetPassword(const std::string& password);  // for rooms that are served later. False while Solo_IsBusy, or for more than 63 bytes
bool SoloRoom_Delete(const std::string& roomId);     // false if the room can't be deleted, for example while a saved adventure or a session uses it

// ---- the job beside the game
enum class SoloJobState { None, Running, Done, Failed };
enum class JobKind { None, List, Describe, Generate, ImportRoom, ImportYaml, Tracks, Export };
SoloJobState Solo_GetJobState();
JobKind Solo_GetJobKind();
const std::string& Solo_GetJobStatusText();     // what the job is doing now, as a text for the player
const std::string& Solo_GetJobFailureText();    // why the job has failed, as a message for the player
const std::string& Solo_GetJobFailureOption();  // name of the option that caused the failure, for Solo_FindOption; empty: none
const std::string& Solo_GetLastRoomId();        // the room that was last generated or imported
const std::string& SoloPublish_LastYamlPath();  // path of the YAML file that the last export job has written
void SoloJob_Cancel();
void SoloJob_Dismiss();  // call when the player has seen the job's result; forgets the job and deletes its temporary files

// All functions below start a job. They return false if none can start now. If a list job is already running, Solo_RunListCommand returns true and starts no
// other.
bool Solo_RunListCommand();
bool Solo_DescribeOptions(const std::string& yaml);
bool Solo_ImportRoom(const std::string& file);
bool Solo_ImportYaml(const std::string& file);
