// The list from which a player chooses a device.
#pragma once
#include "core/types.h"

void DevicePicker_Open(i32 player);
bool DevicePicker_Frame(u32 tapped);  // true when the player has left
