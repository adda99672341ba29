// The popup in which a player's device is chosen: a gamepad, the keyboard, "Automatic" or "Disabled".
#pragma once
#include "core/types.h"

void DevicePicker_Open(i32 player);
bool DevicePicker_Frame(u32 tapped);  // true when the player has left
