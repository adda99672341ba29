// Doors of the hubs as the multiworld knows them.
#pragma once
#include "core/types.h"

bool ApDoor_IsOpen(i32 level, i32 door);
void ApDoor_ReportOpened(i32 level, i32 door);
void ApDoor_MirrorProgressBits(i32 level, i32 door);  // its state becomes the game's own
