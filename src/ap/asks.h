// Functions of higher layers that the multiworld calls.
#pragma once
#include "core/types.h"

// Answered in menu/pages/room_dialog.cpp
bool Adventure_IsOpening();  // a saved adventure is joining its room; the player can still cancel

// Answered in solo/serve.cpp
i32 Solo_SaveSlotOfPlayer(i32 slotNumber);  // slot of the adventure that plays another player of this solo room; -1: none on this computer

// Answered in menu/screens/racer_picker.cpp
bool RacerPicker_IsOpen();  // the menu for choosing another racer is open

// Answered in solo/serve.cpp
void Solo_StopSession();  // ends the solo session and its server
