// Swaps the two frame buffers, which the frames use in turn. Also marks which packets of a frame belong to the level.
#pragma once
#include "core/types.h"

struct GameState;

void Ot_SwapBuffers(GameState& game);             // begins a new frame: swaps the buffers, and empties those of the new frame
void OrderingTable_Clear(u32* table, u32 count);  // empties the table: links each entry to the entry before, since drawing begins at the last entry
// Marks the packets from `first` to the arena's cursor as those of the level. Other packets are drawn without depth.
void SubmitSlot_Record(GameState& game, const u32* first);
