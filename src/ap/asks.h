// What the multiworld asks of those above it.
#pragma once
#include "core/types.h"

// Answered in menu/pages/room_dialog.cpp
bool Adventure_IsOpening();  // a saved adventure was chosen and joins its room: the player may still go back

// Answered in solo/serve.cpp
i32 Solo_SaveSlotOfPlayer(i32 slotNumber);  // where another player of a room for one computer has his adventure; -1: nowhere, or he is elsewhere

// Answered in menu/screens/racer_picker.cpp
bool RacerPicker_IsOpen();  // the player is changing his racer

// Answered in solo/serve.cpp
void Solo_StopSession();  // the game that is played alone, with its room
