// What the multiworld asks of those above it.
#pragma once
#include "core/types.h"

bool Adventure_IsOpening();                 // a saved adventure was chosen and joins its room: the player may still go back
i32 Solo_SaveSlotOfPlayer(i32 slotNumber);  // where another player of a room for one computer has his adventure; -1: nowhere, or he is elsewhere
bool RacerPicker_IsOpen();                  // the player is changing his racer
void Solo_StopSession();                    // the game that is played alone, with its room
