// The popup in which a player's device is chosen: a gamepad, the keyboard, "Automatic" or "Disabled".
#pragma once
#include "core/types.h"

void DevicePicker_Open(i32 player);
bool DevicePicker_Frame(u32 tapped);  // call once a frame while the popup is open; true when the player has left
