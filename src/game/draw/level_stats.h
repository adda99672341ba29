// Logs how much packet memory the level needs in a frame, which shows authors of custom tracks why pieces of their level are missing. Also adds blocks to the
// lists of near blocks.
#pragma once
#include "game/draw/render_lists.h"

struct GameState;

void LevelStats_Begin(i32 level, u32 arenaSize);  // call before a frame's level is drawn; logs the old statistics if `level` or `arenaSize` has changed
struct ArenaUse {
    u32 otherDraws, terrain, total;  // bytes of drawing packets: written before the level, for the level without its sky, and in all
    i32 primitives, leaves;
};
void LevelStats_NoteArena(const ArenaUse& use);
void LevelStats_NoteReserveRefused(u32 wanted, u32 left);
u32 LevelStats_NoteReserveShort(const void* end, const void* cursor, u32 wanted);  // returns the bytes that are left
void LevelStats_NoteListFull();
void LevelStats_NoteListPeak(u32 count);
void LevelStats_Report();

// The scratchpad's nearBlockCursor must lie in `list`. A full list leaves out the block.
void LevelList_Append(NearBlocks& list, LevelBlock* block);
void LevelList_Terminate(NearBlocks& list);

void ArenaPeaks_Note(const GameState& game);  // call when the frame has been built
