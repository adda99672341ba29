// What the level's own lists say is seen from the place where a view's camera stands.
#pragma once
#include "core/types.h"
#include <span>

struct GameState;
struct LevelHeader;

void Vis_TakeRooms();                                       // for the lists, once, at boot
void Vis_UpdateViews(GameState& game, LevelHeader* level);  // once a frame
// A control byte n: above 0 n plain bytes follow, below 0 the next byte is repeated 1 - n times, 0 ends. Neither end is ever passed.
void Rle_Decode(std::span<u8> out, std::span<const u8> in);
