// Rooms that this computer plays alone.
#pragma once
#include <string>

enum class SoloJobState { None, Running, Done, Failed };  // of the one job that runs beside the game

void Solo_ShutdownAll();  // ends the jobs and the server
bool Solo_IsBusy();       // a room is served, or starts or ends
SoloJobState Solo_GetJobState();

enum class SoloSessionState { Idle, Starting, Connecting, Connected, Failed, Stopping };
SoloSessionState Solo_GetState();
std::string Solo_GetStatusText();                                            // why it failed
bool SoloServe_Start(const std::string& roomId, const std::string& player);  // the room is joined as soon as it is served
bool SoloRoom_Delete(const std::string& roomId);                             // false while a saved adventure or a session uses it
