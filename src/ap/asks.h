// What the multiworld asks of those above it.
#pragma once
#include "core/types.h"

i32 Solo_SaveSlotOfPlayer(i32 slotNumber);  // where another player of a room for one computer has his adventure; -1: nowhere, or he is elsewhere
void Solo_StopSession();                    // the game that is played alone, with its room
