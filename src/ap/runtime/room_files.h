// Small files beside the program that keep something for each room and slot, one line for each. What rooms keep themselves by now is only read from
// the files of earlier versions.
#pragma once
#include "core/types.h"
#include <optional>
#include <vector>

u32 ApUseful_Load();  // what the player has chosen for useful items: 3 bits
void ApUseful_Save(u32 bits);

std::vector<i64> RoomFruit_Load(u64 room);  // what was kept of fruit received there; the room by its feed token
void RoomFruit_Save(u64 room, const std::vector<i64>& numbers);

enum class RoomFile { SeenEffects, TurboGrant };
std::optional<i64> RoomFile_ReadNumber(RoomFile file);  // of the current room; none without a line
void RoomFile_RemoveLine(RoomFile file);
