// Small files beside the program that keep something for each room and slot, one line for each. What rooms keep themselves by now is only read from
// the files of earlier versions.
#pragma once
#include "core/types.h"
#include <optional>

u32 ApUseful_Load();  // what the player has chosen for useful items: 3 bits
void ApUseful_Save(u32 bits);

enum class RoomFile { SeenEffects, TurboGrant };
std::optional<i64> RoomFile_ReadNumber(RoomFile file);  // of the current room; none without a line
void RoomFile_RemoveLine(RoomFile file);
