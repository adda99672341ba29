// The two frame buffers in turn: one is built while the other one is drawn.
#pragma once
#include "core/types.h"

struct GameState;

void Ot_SwapBuffers(GameState& game);             // before a frame is built
void OrderingTable_Clear(u32* table, u32 count);  // each entry leads to the one before it
// What lies between `first` and the arena's cursor is the level: only these packets are drawn with depth. Null forgets the frame's marks.
void SubmitSlot_Record(GameState& game, const u32* first);
