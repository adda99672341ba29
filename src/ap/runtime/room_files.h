// Reads files of earlier versions of this program. They have one line for each room and slot, and show which one-time items and effects were already used.
// Today the room's data storage and ap/session/room_memory.h keep this data.
#pragma once
#include "core/types.h"
#include <optional>

u32 ApUseful_Load();  // which items of useful_items.cpp were already used in the current room; bits as in ApSession_GetUsedItems

enum class RoomFile { SeenEffects, TurboGrant };
// Returns the number that the file holds for the current room. SeenEffects: index of the last item that has had its one-time effect; TurboGrant: number of used
// Turbo Grants. Empty: no number for the room can be read.
std::optional<i64> RoomFile_ReadNumber(RoomFile file);
void RoomFile_RemoveLine(RoomFile file);
