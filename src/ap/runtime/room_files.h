// Reads files in which earlier versions of this program noted items and effects that were already used in a room.
#pragma once
#include "core/types.h"
#include <optional>

u32 ApUseful_Load();  // items of useful_items.cpp that an earlier version has used up in the current room; bits as in `ApSession_GetUsedItems`

enum class RoomFile { SeenEffects, TurboGrant };
// SeenEffects: index of the last item that has had its effect; TurboGrant: number of used Turbo Grants. Empty: no number.
std::optional<i64> RoomFile_ReadNumber(RoomFile file);
void RoomFile_RemoveLine(RoomFile file);
