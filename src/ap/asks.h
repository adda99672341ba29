// Functions of the menus and of solo rooms that the multiworld calls.
#pragma once
#include "core/types.h"

// Answered in menu/pages/room_dialog.cpp
bool Adventure_IsOpening();  // an adventure is about to start, and the dialog that joins its room is open

// Answered in solo/serve.cpp
i32 Solo_SaveSlotOfPlayer(i32 slotNumber);  // save slot of the player `slotNumber`; -1: none, for example because the solo room has only one player

// Answered in menu/screens/racer_picker.cpp
bool RacerPicker_IsOpen();

// Answered in solo/serve.cpp
void Solo_StopSession();  // leaves the solo room and asks its server to end; any other room stays connected
