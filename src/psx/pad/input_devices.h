// The devices that are plugged in, from the program's start to its end.
#pragma once
#include "core/types.h"

int Input_Init();
void Input_Shutdown();
void Input_EnumerateDevices();  // anew: closes and opens the gamepads
void Input_RefreshDevices();    // after one came or went
void Input_OnControllerAdded(u32 id);
void Input_OnControllerRemoved(u32 id);
void Controls_LogAssignment();

int Input_Players();  // asked of the game: how many play
