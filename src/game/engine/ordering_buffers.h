// Memory of the ordering tables, which sort drawing packets by depth.
#pragma once
#include "core/types.h"

struct GameState;

inline constexpr i32 InstanceOrderingSize = 0x40000;
inline constexpr u32 OtEntriesPerView = 1024, OtCommonEntries = 6;  // a frame's table has its common entries first, then those of each view
inline u32 Ot_EntryCount(u32 views) { return views * OtEntriesPerView + OtCommonEntries; }

void* OrderingBuffers_Get(u32 frame);         // memory for the ordering tables of single instances
void OrderingBuffers_SetUp(GameState& game);  // call when a level begins to load: the frames' tables lie in the level memory
