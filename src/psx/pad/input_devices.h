// The devices that are plugged in, from the program's start to its end.
#pragma once
#include "core/types.h"

int Input_Init();
void Input_Shutdown();
void Input_EnumerateDevices();  // anew: closes and opens the gamepads
void Input_RefreshDevices();    // after one came or went
void Input_CatchUp();           // with what came or went while nobody might change his place
void Input_OnControllerAdded(u32 id);
void Input_OnControllerRemoved(u32 id);
void Controls_LogAssignment();

// Answered in game/engine/pad.cpp
// Asked of the game.
int Input_Players();          // how many play
bool Input_ArePlacesTaken();  // several race, and nobody gets another's kart
