// Functions of higher layers that the multiworld calls.
#pragma once
#include "core/types.h"

// Answered in menu/pages/room_dialog.cpp
bool Adventure_IsOpening();  // an adventure is about to start, and the dialog that joins its room is open

// Answered in solo/serve.cpp
i32 Solo_SaveSlotOfPlayer(i32 slotNumber);  // slotNumber: player's slot in the solo room. Returns the save slot with this player's adventure; -1: none

// Answered in menu/screens/racer_picker.cpp
bool RacerPicker_IsOpen();

// Answered in solo/serve.cpp
void Solo_StopSession();  // disconnects and asks the server of the solo room to end
