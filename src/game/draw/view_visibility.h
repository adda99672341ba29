// Which parts of the level each view may draw: all, or, by a developer's switch, those that the level lists for the camera's position.
#pragma once
#include "core/types.h"
#include <span>

struct GameState;
struct LevelHeader;

void Vis_TakeMemory();                                      // takes memory for the lists; once, at the start of the program
void Vis_UpdateViews(GameState& game, LevelHeader* level);  // call before each picture is drawn
// A control byte n: above 0, n plain bytes follow; below 0, the next byte occurs 1 - n times; 0 ends. Reads and writes stay within both spans.
void Rle_Decode(std::span<u8> out, std::span<const u8> in);
