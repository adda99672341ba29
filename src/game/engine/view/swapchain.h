// Swaps the two frame buffers, and marks which packets belong to the level.
#pragma once
#include "core/types.h"

struct GameState;

void Ot_SwapBuffers(GameState& game);             // begins a new frame: swaps the buffers, and empties those of the new frame
void OrderingTable_Clear(u32* table, u32 count);  // links each entry to the entry before, since drawing begins at the last entry
// Marks the packets from `first` to the arena's cursor as those of the level. Other packets are drawn without depth.
void SubmitSlot_Record(GameState& game, const u32* first);
