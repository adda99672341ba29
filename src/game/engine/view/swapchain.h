// Swaps the two frame buffers, of which one is built while the other is drawn. Also marks which packets of a frame belong to the level.
#pragma once
#include "core/types.h"

struct GameState;

void Ot_SwapBuffers(GameState& game);             // call before a frame is built
void OrderingTable_Clear(u32* table, u32 count);  // links each entry to the entry before
// Marks the packets between `first` and the arena's cursor as the level. Only these are drawn with depth. Null removes the frame's marks.
void SubmitSlot_Record(GameState& game, const u32* first);
