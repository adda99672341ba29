// The popup in which a player's device is chosen.
#pragma once
#include "core/types.h"

void DevicePicker_Open(i32 player);
bool DevicePicker_Frame(u32 tapped);  // call once a frame; true: the player has left
