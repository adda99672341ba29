// Keeps the list of plugged-in devices, from the program's start to its end.
#pragma once
#include "core/types.h"

int Input_Init();
void Input_Shutdown();
void Input_EnumerateDevices();  // closes all gamepads and opens those that are there
void Input_RefreshDevices();    // call after a gamepad came or went
void Input_CatchUp();           // handles gamepads that came or went while several players raced
void Input_OnControllerAdded(u32 id);
void Input_OnControllerRemoved(u32 id);
void Controls_LogAssignment();

// Answered in game/engine/pad.cpp
int Input_Players();          // number of players; in a menu, of the next race
bool Input_ArePlacesTaken();  // true: several players race, and nobody may get another player's kart
