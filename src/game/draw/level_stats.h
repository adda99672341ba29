// How much of a frame's packet memory the level takes. It explains to authors of custom tracks why pieces of their level are missing.
#pragma once
#include "game/draw/render_lists.h"

struct GameState;

void LevelStats_Begin(i32 level, u32 arenaSize);  // at the start of a frame; another level or size ends the figures of the one before
struct ArenaUse {
    u32 otherDraws, terrain, total;  // bytes
    i32 primitives, leaves;
};
void LevelStats_NoteArena(const ArenaUse& use);
void LevelStats_NoteReserveRefused(u32 wanted, u32 left);
u32 LevelStats_NoteReserveShort(const void* end, const void* cursor, u32 wanted);  // returns what is left
void LevelStats_NoteListFull();
void LevelStats_NoteListPeak(u32 count);
void LevelStats_Report();

// The blocks that the near pass draws, at the scratchpad's cursor; what does not fit is left out.
void LevelList_Append(NearBlocks& list, LevelBlock* block);
void LevelList_Terminate(NearBlocks& list);

void ArenaPeaks_Note(const GameState& game);  // after a frame was built
