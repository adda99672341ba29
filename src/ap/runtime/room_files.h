// Small files of earlier versions in the program's folder, with one line for each room and slot. Today the rooms themselves and ap/session/room_memory.h
// keep this data.
#pragma once
#include "core/types.h"
#include <optional>

u32 ApUseful_Load();  // useful items that were already used; bits as in ApSession_GetUsedItems

enum class RoomFile { SeenEffects, TurboGrant };
std::optional<i64> RoomFile_ReadNumber(RoomFile file);  // for the current room; empty if the file has no line for it
void RoomFile_RemoveLine(RoomFile file);
