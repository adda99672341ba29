// Memory of the ordering tables: two for the frames themselves, two for the instances of a frame.
#pragma once
#include "core/types.h"

struct GameState;

inline constexpr i32 InstanceOrderingSize = 0x40000;
inline constexpr u32 OtEntriesPerView = 1024, OtCommonEntries = 6;  // a frame's table: its common entries, then those of the views
inline u32 Ot_EntryCount(u32 views) { return views * OtEntriesPerView + OtCommonEntries; }

void* OrderingBuffers_Get(u32 frame);         // kept for good; ends the program when there is no room
void OrderingBuffers_SetUp(GameState& game);  // takes the frames' tables from the level memory
