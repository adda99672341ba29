// Opens gamepads and keeps the list `ControlsState::devices`.
#pragma once
#include "core/types.h"

int Input_Init();
void Input_Shutdown();
void Input_EnumerateDevices();  // call `Controls_UpdateAssignment` afterwards
// Call after a gamepad came or went. While several players race, a new gamepad only replaces a lost one.
void Input_RefreshDevices();
void Input_CatchUp();  // call in each frame: after a race of several players, does what `Input_RefreshDevices` has put off
void Input_OnControllerAdded(u32 id);
void Input_OnControllerRemoved(u32 id);
void Controls_LogAssignment();

// Answered in game/engine/pad.cpp
int Input_Players();          // in a menu: players of the next race
bool Input_ArePlacesTaken();  // true: several players race, and nobody may get another player's kart
