// Which parts of the level each view may draw: all, or, by a developer's switch, those that the level lists for the camera's position.
#pragma once
#include "core/types.h"
#include <span>

struct GameState;
struct LevelHeader;

void Vis_TakeMemory();  // takes the memory of the lists. Saved states point into this memory, so call this once, at the same point of every start
void Vis_UpdateViews(GameState& game, LevelHeader* level);  // decides for each player's view which parts of the level may be drawn; call before each picture
// Unpacks a level's lists of visible parts. Control byte n: above 0, n plain bytes follow; below 0, the next byte occurs 1 - n times; 0 ends. Reads and writes
// stay within both spans.
void Rle_Decode(std::span<u8> out, std::span<const u8> in);
