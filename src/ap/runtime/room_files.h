// Small files in the program's folder with one line for each room and slot. Earlier versions also kept there what rooms store today: such lines are only read
// and removed.
#pragma once
#include "core/types.h"
#include <optional>

u32 ApUseful_Load();  // 3 bits: useful items that were already used
void ApUseful_Save(u32 bits);

enum class RoomFile { SeenEffects, TurboGrant };
std::optional<i64> RoomFile_ReadNumber(RoomFile file);  // for the current room; empty if the file has no line for it
void RoomFile_RemoveLine(RoomFile file);
