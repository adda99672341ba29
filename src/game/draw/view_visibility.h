// Which parts of the level each view may draw.
#pragma once
#include "core/types.h"
#include <span>

struct GameState;
struct LevelHeader;

void Vis_TakeMemory();                                      // Saved states point into this memory, so call this once, at the same point of every start.
void Vis_UpdateViews(GameState& game, LevelHeader* level);  // call before each picture
// Control byte n: above 0, n plain bytes follow; below 0, the next byte occurs 1 - n times; 0 ends.
void Rle_Decode(std::span<u8> out, std::span<const u8> in);
