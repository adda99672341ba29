// Rooms that this computer plays alone.
#pragma once

enum class SoloJobState { None, Running, Done, Failed };  // of the one job that runs beside the game

void Solo_ShutdownAll();  // ends the jobs and the server
bool Solo_IsBusy();       // a room is served, or starts or ends
SoloJobState Solo_GetJobState();
